-- A new column goes last in its table: backups and exchange files give their values without names, in this order, and
-- those of before would fill it with the values of its neighbours.

PRAGMA user_version = 1;

-- Version and reference lists

Create Table Base_Version (
  Version integer not null,
  Libelle char(20),
  Primary Key (Version)
);

Create Table Activite (
  Code char(10) not null,
  Libelle char(50),
  Primary Key (Code)
);

Create Table Entite (
  Code char(10) not null,
  Libelle char(50),
  Primary Key (Code)
);

Create Table Saison (
  Code char(10) not null,
  Libelle char(50),
  Primary Key (Code)
);

Create Table Origine (
  Code char(10) not null,
  Libelle char(50),
  Primary Key (Code)
);

Create Table Niveau (
  Code char(10) not null,
  Libelle char(50),
  Primary Key (Code)
);

Create Table Nation (
  Code char(10) not null,
  Libelle char(50),
  Primary Key (Code)
);

Create Table Comite_reg (
  Code char(6) not null,
  Libelle char(100),
  Officiel char(1),
  Reserve char(20),
  Primary Key (Code)
);

Create Table Comite_dep (
  Code char(6) not null,
  Libelle char(100),
  Officiel char(1),
  Reserve char(20),
  Code_comite_reg char(6),
  Primary Key (Code)
);

Create Table Club (
  Code char(6) not null,
  Libelle char(100),
  Officiel char(1),
  Reserve char(20),
  Code_comite_dep char(6),
  Primary Key (Code)
);

Create Table Division (
  Code char(10) not null,
  Libelle char(30),
  Officiel char(1),
  Reserve char(20),
  Primary Key (Code)
);

Create Table Age (
  Code char(6) not null,
  Libelle char(50),
  Age_min integer,
  Age_max integer,
  Officiel char(1),
  Primary Key (Code)
);

Create Table Embarcation (
  Code char(6) not null,
  Libelle char(50),
  Nombre integer,
  Officiel char(1),
  Primary Key (Code)
);

Create Table Categorie (
  Code char(10) not null,
  Libelle char(30) not null,
  Officiel char(1),
  Reserve char(20),
  Biplace integer,
  Primary Key (Code)
);

Create Table Pagaie (
  Code char(10) not null,
  Libelle char(50),
  Valeur integer,
  Primary Key (Code)
);

Create Table Fonction (
  Code char(10) not null,
  Libelle char(50) not null,
  Ordre integer,
  Primary Key (Code)
);

Create Table Type (
  Code_activite char(10) not null,
  Code_niveau char(10) not null,
  Code_type char(10) not null,
  Libelle char(60),
  Methode_calcul integer,
  X integer,
  Z integer,
  Y integer,
  W integer,
  TB char(2),
  T integer,
  V integer,
  A integer,
  Actif char(1),
  Primary Key (Code_activite, Code_niveau, Code_type)
);

Create Table Type_course (
  Code char(10) not null,
  Code_activite char(10) not null,
  Libelle char(50),
  Primary Key (Code_activite, Code)
);

Create Table Calcul_Coefficient (
  Code_activite char(10) not null,
  Code_embarcation char(6) not null,
  CI double,
  Mode_calcul integer not null,
  Primary Key (Code_activite, Code_embarcation, Mode_calcul)
);

Create Table Grille_Point_Place (
  Code_activite char(10) not null,
  Code_entite char(10) not null,
  Code_saison char(10) not null,
  Code_origine char(10),
  Code char(10) not null,
  Ordre integer,
  Officiel char(1),
  Libelle char(30),
  Primary Key (Code_activite, Code_entite, Code_saison, Code)
);

Create Table Place_Valeur (
  Code_activite char(10) not null,
  Code_entite char(10) not null,
  Code_saison char(10) not null,
  Code_grille char(10) not null,
  Place integer not null,
  Point integer,
  Primary Key (Code_activite, Code_entite, Code_saison, Code_grille, Place)
);

Create Table Freestyle_Parametre (
  Fluidite_1 integer,
  Fluidite_2 integer,
  Fluidite_3 integer,
  Fluidite_4 integer,
  Fluidite_5 integer,
  EntryMove_1 integer,
  EntryMove_2 integer,
  EntryMove_3 integer,
  EntryMove_4 integer,
  EntryMove_5 integer,
  EntryMove_6 integer
);

Create Table Freestyle_Figures (
  Code integer not null,
  Libelle char(30),
  Points integer,
  Primary Key (Code)
);

Create Table Freestyle_Bonus (
  Code integer not null,
  Libelle char(30),
  Points integer,
  Primary Key (Code)
);

Create Table Freestyle_Figures_Bonus (
  Code_figure integer not null,
  Code_bonus integer not null,
  Primary Key (Code_figure, Code_bonus)
);

-- Lists of the federation

Create Table Liste_Bateaux_Validite (
  Date_validite date
);

Create Table Liste_Coureur (
  Matric integer not null,
  Origine char(6) not null,
  Nom char(30),
  Prenom char(30),
  Sexe char(1),
  Naissance date,
  Club char(100),
  Numero_club char(6),
  Comite_dept char(100),
  Numero_comite_dept char(6),
  Comite_reg char(100),
  Numero_comite_reg char(6),
  Etat char(20),
  Pagaie_EVI char(10),
  Pagaie_MER char(10),
  Pagaie_ECA char(10),
  Date_certificat_CK date,
  Date_certificat_APS date,
  Reserve char(20),
  Etat_certificat_CK char(3),
  Etat_certificat_APS char(3),
  Primary Key (Matric)
);

Create Table Liste_Juge (
  Matric integer not null,
  Origine char(6) not null,
  Nom char(30),
  Prenom char(30),
  Flag_regional char(1),
  Flag_inter_regional char(1),
  Flag_national char(1),
  Flag_international char(1),
  Primary Key (Matric, Origine)
);

Create Table Liste_Bateaux (
  Numero char(60) not null,
  Origine char(6) not null,
  Division char(10),
  Code_embarcation char(6),
  Code_age char(6),
  Club char(100),
  Numero_club char(6),
  Comite_dept char(100),
  Numero_comite_dept char(6),
  Comite_reg char(100),
  Numero_comite_reg char(6),
  Classement double,
  Reserve char(20)
);

Create Table Liste_Bateaux_Coureur (
  Numero char(60) not null,
  Matric integer,
  Origine char(6) not null,
  Indice integer
);

Create Table Liste_Bateaux_Coureur_Tmp (
  Numero char(60),
  Code_embarcation char(6),
  Code_age char(6),
  Division char(10),
  Club char(100),
  Numero_club char(6),
  Comite_dept char(100),
  Numero_comite_dept char(6),
  Comite_reg char(100),
  Numero_comite_reg char(6),
  Classement double,
  Origine char(6),
  Indice integer,
  Matric char(10),
  Nom char(30),
  Prenom char(30),
  Sexe char(1),
  Naissance date,
  Reserve char(20)
);

-- Competitions

Create Table Evenement (
  Id integer not null primary key autoincrement,
  Code_activite char(10),
  Activite char(50),
  Code_entite char(10),
  Code_saison char(10),
  Code_origine char(10),
  Numero char(20),
  Nom char(100),
  Date_debut date,
  Date_fin date,
  Ville char(50),
  Riviere char(50),
  Departement char(100),
  Comite char(100),
  Code_niveau char(10),
  Niveau char(50),
  Code_type_competition char(10),
  Type_competition char(40),
  Type_course char(50),
  Organisateur char(100),
  Traceurs char(100),
  Juge_arbitre char(100),
  Responsable char(100),
  Delegue_technique char(100),
  Type_penalite integer,
  Type_categorie_course integer,
  Type_depart integer,
  Code_evt_qualif integer,
  Remarque varchar(1000)
);

Create Table Epreuve (
  Id integer not null primary key autoincrement,
  Id_evenement integer,
  Code_activite char(10),
  Code_entite char(10),
  Code_origine char(10),
  Id_discipline char(20),
  Nom char(100),
  Sexe char(1),
  Date_epreuve date,
  Nombre_de_manche integer,
  Nombre_de_penalite integer,
  Nombre_de_bateau integer,
  Presentation_heure_reel integer,
  Format_precision char(20),
  Dossard_couleur_freestyle integer,
  Remarque varchar(1000),
  Reserve1 char(20),
  Reserve2 char(20),
  Calcul_Total char(1)
);

Create Table Epreuve_Manche (
  Code_epreuve integer not null,
  Code_manche integer not null,
  type_liste_depart integer,
  Heure_depart int_chrono,
  Duree_inter_depart int_chrono,
  Combler_dossard char(1),
  Primary Key (Code_epreuve, Code_manche)
);

Create Table Epreuve_Manche_Categorie (
  Id integer not null,
  Code_manche integer not null,
  Code_critere char(10) not null,
  Heure_depart int_chrono,
  Duree_inter_depart int_chrono,
  Primary Key (Id, Code_manche, Code_critere)
);

Create Table Epreuve_Manche_Categorie_Qualifie (
  Code_epreuve integer not null,
  Code_manche integer not null,
  Code_categorie char(10) not null,
  Nombre_qualifie integer,
  Nombre_total integer,
  Ordre integer,
  Primary Key (Code_epreuve, Code_manche, Code_categorie)
);

Create Table Epreuve_Nordique (
  Code_evenement integer not null,
  Code_epreuve integer not null,
  Heure_depart int_chrono,
  Primary Key (Code_evenement, Code_epreuve)
);

Create Table Epreuve_Alpine_Manche_Ouvreur (
  Code_evenement integer not null,
  Code_epreuve integer not null,
  Code_manche integer not null,
  Code integer not null,
  Info char(8),
  Nom char(30),
  Prenom char(30),
  Tps int_chrono,
  Handicap double,
  Base int_chrono,
  Primary Key (Code_evenement, Code_epreuve, Code_manche, Code)
);

Create Table Medaille (
  Code_evenement integer not null,
  Ordre integer not null,
  Libelle char(20),
  Borne_sup double,
  Primary Key (Code_evenement, Ordre)
);

Create Table Epreuve_Freestyle (
  Id integer,
  Id_evenement integer not null,
  Nb_juges_variete integer,
  Nb_juges_technique integer,
  Juge_variete_1 char(60),
  Juge_variete_2 char(60),
  Juge_variete_3 char(60),
  Juge_variete_4 char(60),
  Juge_variete_5 char(60),
  Juge_variete_6 char(60),
  Juge_variete_7 char(60),
  Juge_variete_8 char(60),
  Juge_variete_9 char(60),
  Juge_variete_10 char(60),
  Juge_technique_1 char(60),
  Juge_technique_2 char(60),
  Juge_technique_3 char(60),
  Juge_technique_4 char(60),
  Juge_technique_5 char(60),
  Juge_technique_6 char(60),
  Juge_technique_7 char(60),
  Juge_technique_8 char(60),
  Juge_technique_9 char(60),
  Juge_technique_10 char(60),
  Dossard_couleur_1 char(20),
  Dossard_couleur_2 char(20),
  Dossard_couleur_3 char(20),
  Dossard_couleur_4 char(20),
  Dossard_couleur_5 char(20),
  Bonus_Organisateur integer,
  Libelle_Bonus_Organisateur char(30),
  Bonus_Spectacle integer,
  Libelle_Bonus_Spectacle char(30),
  Nombre_Figures_Retenues integer,
  Primary Key (Id_evenement)
);

Create Table Epreuve_Freestyle_Categorie (
  Id_evenement integer not null,
  Code_categorie char(10) not null,
  Code_manche integer not null,
  Code char(6),
  Libelle char(30),
  Nb_runs integer,
  Bateau_par_poule integer,
  Nb_qualifies integer,
  Type_resultat integer,
  Primary Key (Id_evenement, Code_manche, Code_categorie)
);

Create Table Epreuve_Juges (
  Code_evenement integer not null,
  Indice integer not null,
  Nom char(60),
  Primary Key (Code_evenement, Indice)
);

Create Table Evenement_Intervenant (
  Code_evenement integer not null,
  Numero integer not null,
  Matric integer,
  Identite char(100),
  Code_fonction char(10),
  Fonction char(50),
  Foreign Key (Code_evenement) References Evenement (Id),
  Foreign Key (Code_fonction) References Fonction (Code),
  Primary Key (Code_evenement, Numero)
);

Create Table Evenement_Officiel (
  Code_evenement integer not null,
  Code_epreuve integer not null,
  Ordre integer not null,
  Code_coureur char(15),
  Identite char(60),
  Code_fonction char(10),
  Fonction char(30),
  Primary Key (Code_evenement, Code_epreuve, Ordre)
);

Create Table Evenement_Parametre (
  Code_evenement integer not null,
  Code_epreuve integer not null,
  Code_param char(20),
  Libelle_param char(40),
  Valeur char(50),
  Ordre integer,
  Primary Key (Code_evenement, Code_epreuve, Code_param)
);

Create Table Parametre_Evenement (
  Code_param char(20) not null,
  Libelle_param char(40) not null,
  Primary Key (Code_param)
);

-- Registrations and results

-- Penalite holds a character for each boat of a team at each gate: up to 99 x 99.
Create Table Resultat (
  Code_evenement integer not null,
  Code_coureur char(60) not null,
  Dossard integer,
  Bateau char(255),
  Club char(100),
  Numero_club char(6),
  Comite_dept char(100),
  Numero_comite_dept char(6),
  Comite_reg char(100),
  Numero_comite_reg char(6),
  Code_pays char(10),
  Point double,
  Code_embarcation char(6),
  Embarcation char(50),
  Code_age char(6),
  Age char(50),
  Code_categorie char(10),
  Categorie char(50),
  Division char(10),
  Equipe char(30),
  Critere char(20),
  Sexe char(1),
  An integer,
  Nation char(10),
  Info char(20),
  Reserve integer,
  Rang integer,
  Tps_chrono int_chrono,
  Clt_chrono int_clt,
  Cltc_chrono int_clt,
  Tps int_chrono,
  Dsq char(20),
  Penalite varchar(9801),
  Clt int_clt,
  Cltc int_clt,
  Pts double,
  PtsClt double,
  OrdreEdition integer,
  OrdreRupture integer,
  Primary Key (Code_evenement, Code_coureur)
);

Create Table Resultat_Adresse (
  Code_evenement integer not null,
  Code_coureur char(60) not null,
  Adresse char(255),
  Primary Key (Code_evenement, Code_coureur)
);

Create Table Resultat_Equipe (
  Code_evenement integer not null,
  Code_coureur char(60) not null,
  Numero char(2) not null,
  Matric integer,
  Nom char(60),
  Prenom char(30),
  Sexe char(1),
  Naissance date,
  Club char(100),
  Numero_club char(6),
  Comite_dept char(100),
  Numero_comite_dept char(6),
  Comite_reg char(100),
  Numero_comite_reg char(6),
  Info char(20),
  Tps_chrono int_chrono,
  Tps int_chrono,
  Primary Key (Code_evenement, Code_coureur, Numero)
);

-- Dossard_porte: with which bib a boat raced that has had another one since.
Create Table Resultat_Manche (
  Code_evenement integer not null,
  Code_coureur char(60) not null,
  Code_manche integer not null,
  Rang integer,
  Heure_depart int_chrono,
  Heure_depart_reel int_chrono,
  Heure_arrivee_reel int_chrono,
  Tps_chrono int_chrono,
  Modif_manuel char(1),
  Clt_chrono int_clt,
  Cltc_chrono int_clt,
  Penalite varchar(9801),
  Tps int_chrono,
  Dsq char(20),
  Clt int_clt,
  Cltc int_clt,
  Pts double,
  PtsClt double,
  Info char(20),
  Total_freestyle double,
  Reserve char(20),
  Dossard_porte integer,
  Primary Key (Code_evenement, Code_coureur, Code_manche)
);

Create Table Resultat_Inter (
  Code_evenement integer not null,
  Code_coureur char(60) not null,
  Code_manche integer not null,
  Code_inter integer not null,
  Tps_chrono int_chrono,
  Tps int_chrono,
  Penalite varchar(9801),
  Reserve char(20),
  Primary Key (Code_evenement, Code_manche, Code_inter, Code_coureur)
);

Create Table Resultat_Chrono (
  Code_evenement integer not null,
  Code_manche integer not null,
  Seq integer not null,
  Origine char(1),
  Heure int_chrono,
  Provenance char(1),
  Dossard char(8),
  Dossard_anc char(8),
  Reserve integer,
  Primary Key (Code_evenement, Code_manche, Seq)
);

-- From which sequence another one took its bib, which comes back when that one gives it up; the hour that the device had
-- sent, when a person has moved it; that of a status; and 1 when no person has typed its bib.
Create Table Resultat_Chrono_Prise (
  Code_evenement integer not null,
  Code_manche integer not null,
  Seq integer not null,
  Seq_avant integer,
  Heure_recue int_chrono,
  Heure_notee int_chrono,
  Propose integer,
  Primary Key (Code_evenement, Code_manche, Seq)
);

-- What was said of a boat in a run, and when, so that computers which were not linked then agree once they are: at a gate,
-- from 0, its penalty; -1, its time; -2, that it has started again, after the hour in Valeur; -3, that it was measured. Boat 0
-- is the whole run.
Create Table Resultat_Manche_Dit (
  Code_evenement integer not null,
  Code_manche integer not null,
  Dossard integer not null,
  Sujet integer not null,
  Jour integer not null,
  Heure integer not null,
  Valeur integer,
  Primary Key (Code_evenement, Code_manche, Dossard, Sujet, Jour, Heure)
);

-- What a person decided for a bib in on-line timing. Resultat_Manche holds what follows from it and from the sequences.
Create Table Resultat_Chrono_Saisie (
  Code_evenement integer not null,
  Code_manche integer not null,
  Dossard char(8) not null,
  Tps_chrono int_chrono,
  Seq integer,
  Heure int_chrono,
  Remplace integer,
  Primary Key (Code_evenement, Code_manche, Dossard)
);

-- Under which bib, or number, the tables above name a boat that has lost its own, or shares it.
Create Table Resultat_Dossard (
  Code_evenement integer not null,
  Code_coureur char(60) not null,
  Dossard integer not null,
  Primary Key (Code_evenement, Code_coureur)
);

-- In a file, raised whenever a boat is new or gone, or has another bib or code.
Create Table Resultat_Changement (
  Numero integer not null
);

Create Table Depart_Chrono (
  Code_evenement integer not null,
  Code_manche integer not null,
  Seq integer not null,
  Heure int_chrono,
  Dossard char(8),
  Primary Key (Code_evenement, Code_manche, Seq)
);

Create Table Resultat_Parallele (
  Code_evenement integer not null,
  Code_tour integer not null,
  Code_coureur char(60) not null,
  Primary Key (Code_evenement, Code_tour, Code_coureur)
);

Create Table Resultat_Qualif (
  Code_evenement integer not null,
  Code_coureur char(60) not null,
  Dossard integer,
  Bateau char(255),
  Club char(100),
  Numero_club char(6),
  Comite_dept char(100),
  Numero_comite_dept char(6),
  Comite_reg char(100),
  Numero_comite_reg char(6),
  Code_pays char(10),
  Point double,
  Code_embarcation char(6),
  Embarcation char(50),
  Code_age char(6),
  Age char(50),
  Code_categorie char(10),
  Categorie char(50),
  Division char(10),
  Equipe char(30),
  Critere char(20),
  Sexe char(1),
  An integer,
  Nation char(10),
  Info char(20),
  Reserve integer,
  Rang integer,
  Tps_chrono int_chrono,
  Clt_chrono int_clt,
  Cltc_chrono int_clt,
  Tps int_chrono,
  Dsq char(20),
  Penalite varchar(9801),
  Clt int_clt,
  Cltc int_clt,
  Pts double,
  PtsClt double,
  OrdreEdition integer,
  OrdreRupture integer,
  Code_qualif integer,
  Primary Key (Code_evenement, Code_qualif, Code_coureur)
);

Create Table Resultat_Manche_Qualif (
  Code_evenement integer not null,
  Code_coureur char(60) not null,
  Code_manche integer not null,
  Rang integer,
  Heure_depart int_chrono,
  Heure_depart_reel int_chrono,
  Heure_arrivee_reel int_chrono,
  Tps_chrono int_chrono,
  Modif_manuel char(1),
  Clt_chrono int_clt,
  Cltc_chrono int_clt,
  Penalite varchar(9801),
  Tps int_chrono,
  Dsq char(20),
  Clt int_clt,
  Cltc int_clt,
  Pts double,
  PtsClt double,
  Info char(20),
  Total_freestyle double,
  Reserve char(20),
  Code_qualif integer,
  Primary Key (Code_evenement, Code_manche, Code_qualif, Code_coureur)
);

-- Freestyle scores

Create Table Resultat_Manche_Run (
  Code_evenement integer not null,
  Code_coureur char(60) not null,
  Code_manche integer not null,
  Code_run integer not null,
  Total_freestyle double,
  Cltc int_clt,
  Primary Key (Code_evenement, Code_coureur, Code_manche, Code_run)
);

Create Table Resultat_manche_run_juges (
  Code_evenement integer not null,
  Code_coureur char(60) not null,
  Code_manche integer not null,
  Code_run integer not null,
  Code_juge integer not null,
  Total_run_juge integer,
  Entry_move integer,
  Fluidite integer,
  Bonus_spectacle integer,
  Primary Key (Code_evenement, Code_coureur, Code_manche, Code_run, Code_juge)
);

Create Table Resultat_manche_run_figure (
  Code_evenement integer not null,
  Code_coureur char(60) not null,
  Code_manche integer not null,
  Code_run integer not null,
  Code_juge integer not null,
  Code_figure integer not null,
  Code_bonus integer not null,
  Gauche integer,
  Droit integer,
  Points integer,
  Primary Key (Code_evenement, Code_coureur, Code_manche, Code_run, Code_juge, Code_figure, Code_bonus)
);

Create Table Resultat_Notation (
  Code_evenement integer not null,
  Code_coureur char(60) not null,
  Code_course integer not null,
  Code_manche integer not null,
  Code_juge integer not null,
  Note double,
  Clt integer,
  Cltc integer,
  Primary Key (Code_evenement, Code_coureur, Code_course, Code_manche, Code_juge)
);

-- Log

Create Table Log_Global (
  Id integer not null primary key autoincrement,
  Code_evenement integer,
  Code_manche integer,
  Valeur varchar(255)
);

Create Index Epreuve_Evenement On Epreuve (Id_evenement);
Create Index Log_Global_Evenement On Log_Global (Code_evenement);
Create Index Liste_Coureur_Nom On Liste_Coureur (Nom Collate Nocase, Prenom Collate Nocase);
Create Index Liste_Bateaux_Numero On Liste_Bateaux (Numero, Origine);
Create Index Liste_Bateaux_Coureur_Numero On Liste_Bateaux_Coureur (Numero, Origine, Indice);
Create Index Liste_Bateaux_Coureur_Matric On Liste_Bateaux_Coureur (Matric);

Create Trigger Resultat_Ajout After Insert On Resultat
Begin Update Resultat_Changement Set Numero = Numero + 1; End;
Create Trigger Resultat_Retrait After Delete On Resultat
Begin Update Resultat_Changement Set Numero = Numero + 1; End;
Create Trigger Resultat_Autre After Update On Resultat
When old.Dossard Is Not new.Dossard Or old.Code_coureur <> new.Code_coureur Or old.Code_evenement <> new.Code_evenement
Begin Update Resultat_Changement Set Numero = Numero + 1; End;



Insert Into Base_Version Values (24, 'Version 24');
Insert Into Liste_Bateaux_Validite Values (null);
Insert Into Resultat_Changement Values (0);

Insert Into Activite Values
  ('SLA', 'Slalom'), ('DES', 'Descente'), ('MAR', 'Marathon'), ('MER', 'Merathon'),
  ('FRE', 'FreeStyle'), ('CHA-CMB', 'Challenge & Combiné');
Insert Into Niveau Values ('REG', 'Régional'), ('NAT', 'National'), ('INT', 'International');
Insert Into Entite Values ('QZV', 'QZV'), ('Orpa', 'Orpa');
Insert Into Origine Values ('QZV', 'QZV'), ('Orpa', 'Orpa');
Insert Into Saison Values ('2009', '2009');
Insert Into Nation Values ('FRA', 'France'),
  ('AND', 'Andorre'), ('BEL', 'Belgique'), ('ESP', 'Espagne'), ('GBR', 'Grande-Bretagne'),
  ('GER', 'Allemagne'), ('ITA', 'Italie'), ('LUX', 'Luxembourg'), ('MON', 'Monaco'), ('SUI', 'Suisse');
Insert Into Type_course Values ('FIN', 'SLA', 'Finale');
Insert Into Fonction Values
  ('ORGA', 'Organisateur', 1), ('TRACEUR', 'Traceur', 2), ('JUGEA', 'Juge Arbitre', 3),
  ('RESP', 'Responsable', 4), ('DT', 'Délégué Technique', 5), ('JUGEP', 'Juge de Portes', 6),
  ('CHRONO', 'Chronométreur', 7), ('INFO', 'Informatique', 8);
Insert Into Pagaie Values
  ('PAGJ', 'Pagaie Jaune', 1), ('PAGV', 'Pagaie Verte', 2), ('PAGBL', 'Pagaie Bleue', 3),
  ('PAGR', 'Pagaie Rouge', 4), ('PAGN', 'Pagaie Noire', 5);

Insert Into Age Values
  ('C', 'Cadet', 15, 16, 'O'), ('J', 'Junior', 17, 18, 'O'),
  ('S', 'Senior', 19, 34, 'O'), ('V', 'Vétéran', 35, 99, 'O'),
  ('V1', 'Vétéran 1', 40, 99, 'O'), ('V2', 'Vétéran 2', 40, 99, 'O'), ('V3', 'Vétéran 3', 40, 99, 'O'),
  ('P', 'Poussin', 9, 10, 'O'), ('B', 'Benjamin', 11, 12, 'O'), ('M', 'Minime', 13, 14, 'O');
Insert Into Embarcation Values
  ('C1D', 'Canoë Monoplace Dame', 1, 'O'), ('C2D', 'Canoë Biplace Dame', 2, 'O'),
  ('K1H', 'Kayak Monoplace Homme', 1, 'O'), ('K1D', 'Kayak Monoplace Dame', 1, 'O'),
  ('C1H', 'Canoë Monoplace Homme', 1, 'O'), ('C2H', 'Canoë Biplace Homme', 2, 'O'),
  ('C2M', 'Canoë Biplace Mixte', 2, 'O'),
  ('EKH', 'Equipe Kayak Homme', 3, 'N'), ('EKD', 'Equipe Kayak Dame', 3, 'N'),
  ('EC1', 'Equipe Canoë Monoplace', 3, 'N'), ('EC2', 'Equipe Canoë Biplace', 6, 'N');
Insert Into Categorie (Code, Libelle, Officiel) Values ('INV', 'Invités', 'N');
Insert Into Categorie (Code, Libelle, Officiel) Select Code, Libelle, Officiel From Embarcation;
Insert Into Categorie (Code, Libelle, Officiel)
  Select replace(replace('<>', '<', e.Code), '>', a.Code), replace(replace('< >', '<', e.Libelle), '>', a.Libelle), 'O'
  From Embarcation e, Age a Where e.Officiel = 'O' And a.Code Not In ('V1', 'V2', 'V3');

Insert Into Type (Code_activite, Code_niveau, Code_type, Libelle, Methode_calcul) Values
  ('SLA', 'REG', 'CHAL', 'Challenge Régional', 0), ('SLA', 'REG', 'CHPDE', 'Championnat Départemental', 0),
  ('SLA', 'REG', 'CHPRE', 'Championnat Régional', 1), ('SLA', 'REG', 'COUPE', 'Coupe Régionale', 0),
  ('SLA', 'REG', 'SLREG', 'Slalom Régional', 1), ('SLA', 'REG', 'STAGE', 'Stage régional', 0),
  ('SLA', 'NAT', 'CHPFC', 'Championnat de France Cadets', 1),
  ('SLA', 'NAT', 'CPEFC', 'Championnat de France des Clubs', 0),
  ('SLA', 'NAT', 'CPFEC', 'Championnat de France Equipe Clubs', 0),
  ('SLA', 'NAT', 'CHPFJ', 'Championnat de France Juniors', 1), ('SLA', 'NAT', 'CHPF1', 'Championnat de France N1', 1),
  ('SLA', 'NAT', 'CHPFV', 'Championnat de France Vétérans', 1), ('SLA', 'NAT', 'FN2', 'Finale N2', 1),
  ('SLA', 'NAT', 'FN3E', 'Finale N3 Est', 1), ('SLA', 'NAT', 'FN3N', 'Finale N3 Nord', 1),
  ('SLA', 'NAT', 'FN3O', 'Finale N3 Ouest', 1), ('SLA', 'NAT', 'FN3S', 'Finale N3 Sud', 1),
  ('SLA', 'NAT', 'RIA', 'Regroupement interrégional d''Automne', 1),
  ('SLA', 'NAT', 'SCHMO', 'Selection Championnat du Monde', 0),
  ('SLA', 'NAT', 'SEEQF', 'Sélection Equipe de France', 0), ('SLA', 'NAT', 'SELN2', 'Sélection N2', 1),
  ('SLA', 'NAT', 'SN3E', 'Sélection N3 Est', 1), ('SLA', 'NAT', 'SN3N', 'Sélection N3 Nord', 1),
  ('SLA', 'NAT', 'SN3O', 'Sélection N3 Ouest', 1), ('SLA', 'NAT', 'SN3S', 'Sélection N3 Sud', 1),
  ('SLA', 'NAT', 'MCHPF', 'Manche de Championnats de France', 1),
  ('SLA', 'INT', 'CHPEU', 'Championnat d''Europe', 0), ('SLA', 'INT', 'CHEUC', 'Championnat d''Europe des Clubs', 0),
  ('SLA', 'INT', 'CHPMO', 'Championnat du Monde', 0), ('SLA', 'INT', 'CPEMO', 'Coupe du Monde', 0),
  ('SLA', 'INT', 'CINT', 'Course internationale', 0), ('SLA', 'INT', 'PCHMO', 'Pre-championnat du monde', 0),
  ('SLA', 'INT', 'SELJO', 'Sélection Jeux Olympiques', 0),
  ('DES', 'REG', 'CHPDE', 'Championnat Départemental', 2), ('DES', 'REG', 'CHPRE', 'Championnat Régional', 2),
  ('DES', 'REG', 'DREGC', 'Descente Régionale Classique', 2), ('DES', 'REG', 'DREGS', 'Descente Régionale Sprint', 2),
  ('DES', 'REG', 'AUTRE', 'Epreuve libre', 2),
  ('DES', 'NAT', 'CHPFC', 'Championnat de France Cadets', 2),
  ('DES', 'NAT', 'CHFC', 'Championnat de France Classique', 2),
  ('DES', 'NAT', 'CPEFC', 'Championnat de France des Clubs', 0),
  ('DES', 'NAT', 'CPFEC', 'Championnat de France Equipe Clubs', 0),
  ('DES', 'NAT', 'CHPFJ', 'Championnat de France Juniors', 2),
  ('DES', 'NAT', 'CHPFS', 'Championnat de France Sprint', 2),
  ('DES', 'NAT', 'CHPFV', 'Championnat de France Vétéran', 2), ('DES', 'NAT', 'LDI', 'Longue Distance', 0),
  ('DES', 'NAT', 'NAGED', 'Nom épreuve libre NEV Descente', 0),
  ('DES', 'NAT', 'RIA', 'Regroupement interrégional d''Automne', 0),
  ('DES', 'NAT', 'SELN1', 'Selection Championnat de France N1', 2),
  ('DES', 'NAT', 'SEEQF', 'Selection Equipe de France', 0), ('DES', 'NAT', 'SIRE', 'Sélection Interrégionale Est', 2),
  ('DES', 'NAT', 'SIRN', 'Sélection Interrégionale Nord', 2),
  ('DES', 'NAT', 'SIRO', 'Sélection Interrégionale Ouest', 2),
  ('DES', 'NAT', 'SIRS', 'Sélection Interrégionale Sud', 2),
  ('DES', 'NAT', 'SELN2', 'Selection Championnat de France N2', 2), ('DES', 'NAT', 'FN3', 'Finale N3 Sprint', 2),
  ('DES', 'INT', 'CHPEU', 'Championnat d''Europe', 0), ('DES', 'INT', 'CHEUC', 'Championnat d''Europe des Clubs', 0),
  ('DES', 'INT', 'CHPMO', 'Championnat du Monde', 0), ('DES', 'INT', 'CPEMO', 'Coupe du Monde', 0),
  ('DES', 'INT', 'CINT', 'Course internationale', 0), ('DES', 'INT', 'PCHMO', 'Pre-championnat du Monde', 0),
  ('FRE', 'REG', 'FKTR', 'Free Kayak Tour Régional', 1), ('FRE', 'REG', 'Freri', 'Free Ride', 0),
  ('FRE', 'REG', 'autre', 'nom épreuve libre', 0), ('FRE', 'REG', 'rodeo', 'Rodéo Freestyle', 0),
  ('FRE', 'NAT', 'freri', 'Free Ride', 1), ('FRE', 'NAT', 'autre', 'nom épreuve libre', 0),
  ('FRE', 'NAT', 'RIA', 'Regroupement interrégional d''Automne', 0), ('FRE', 'NAT', 'rodeo', 'Rodéo Freestyle', 1),
  ('FRE', 'INT', 'CHPEU', 'Championnat d''Europe', 0), ('FRE', 'INT', 'CHPMO', 'Championnat du Monde', 0),
  ('FRE', 'INT', 'CPEMO', 'Coupe du Monde', 0), ('FRE', 'INT', 'MIO', 'Epreuve libre', 0),
  ('MER', 'REG', 'CHPDE', 'Championnat Départemental', 1), ('MER', 'REG', 'CHPRE', 'Championnat Régional', 1),
  ('MER', 'REG', 'COURS', 'Course en Mer', 0), ('MER', 'REG', 'STAGE', 'Stage régional', 0),
  ('MER', 'REG', 'MERAT', ' Merathon', 0), ('MER', 'REG', 'RALLY', ' Rallye', 0),
  ('MER', 'NAT', 'CHPFC', 'Championnat de France Cadets', 1),
  ('MER', 'NAT', 'CHPFJ', 'Championnat de France Juniors', 1), ('MER', 'NAT', 'CHPF1', 'Championnat de France N1', 1),
  ('MER', 'NAT', 'CHPFV', 'Championnat de France Vétérans', 1), ('MER', 'NAT', 'LDI', 'Longue Distance', 0),
  ('MER', 'NAT', 'RIA', 'Regroupement interrégional d''Automne', 0),
  ('MER', 'NAT', 'SELN1', 'Sélection Championnat de France N1', 1),
  ('MER', 'NAT', 'SLN1C', 'Sélection France N1 Cadets', 1),
  ('MER', 'NAT', 'SLN1H', 'Sélection France N1 Hommes/Mixte', 1),
  ('MER', 'NAT', 'SLN1F', 'Sélection France N1 Juniors/Femmes', 1),
  ('MER', 'NAT', 'SIR', 'Sélection Interrégionale', 1),
  ('MER', 'INT', 'RALLY', 'Rallye International', 0);
Update Type Set Actif = 'O';
Update Type Set X = 5, Z = 400, Y = 2, W = 100, TB = 'N', T = 1, V = 0, A = 0 Where Methode_calcul > 0;
Update Type Set V = -20 Where Code_activite = 'DES' And Code_niveau = 'NAT'
  And Code_type In ('CHFC', 'CHPFC', 'CHPFJ', 'CHPFS', 'CHPFV', 'SELN1', 'SELN2', 'FN3');
Update Type Set V = 30 Where Code_activite = 'DES' And Code_niveau = 'REG' And Code_type In ('CHPRE', 'DREGC', 'DREGS');

Insert Into Freestyle_Figures Values
  (1, 'Airscew', 160), (2, 'Blunt', 50), (3, 'Blunt Back', 70), (4, 'Butterfly', 200), (5, 'Cartwheel', 50),
  (6, 'Donkey Flip', 110), (7, 'Trophy 1', 50), (8, 'Trophy 2', 100), (9, 'Trophy 3', 200);
Insert Into Freestyle_Bonus Values
  (1, 'A', 50), (2, 'C', 30), (3, 'E', 10), (4, 'SA', 80), (5, 'SC', 60), (6, 'V', 20), (7, 'XC', 50);

