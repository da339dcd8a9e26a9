/*
 * Holds state and municipal holidays as compact rows and turns them into one flat catalogue when
 * the module loads. Three tables feed it: the states, the capitals outside the state of Rio de
 * Janeiro, and the municipalities of that state. State rows go straight through montar, while city
 * rows first pass through montarMunicipio, which may add a Corpus Christi still to be confirmed.
 * The status comes from whether a row carries a pendencia, and the last export keeps just the
 * confirmed entries. Days tied to Easter and rules for moving a date stay as data here; working
 * out the date for a given year is left to whoever reads the catalogue.
 */
import type { MunicipioRj } from '../endereco/municipiosRj'
import { CAPITAIS, type Uf } from '../endereco/ufs'
import type { Dia } from './dias'

/**
 * Dia de um feriado: "MM-DD" (todo ano), "AAAA-MM-DD" (só naquele ano), "pascoa", "pascoa+60" ou "pascoa-47".
 */
export type DiaDoFeriado = string

/**
 * The loose form of a holiday, in which the day alone is required. The calendar of a posto takes
 * its feriadosLocais in this same form, so a field added here as required would also be demanded
 * of those lists.
 */
export type FeriadoDefinido = {
  /**
   * Easter of 2024 fell on March 31, so "pascoa+60" is May 30 of that year and "pascoa-47" is
   * February 13. A fixed day needs its leading zeros, as in "01-06", and a day with a year, such
   * as "2024-11-18", serves for an event that does not come back.
   */
  dia: DiaDoFeriado
  nome?: string
  /**
   * Plain text here, since this form does not demand a known state; the catalogue's own type
   * narrows it to Uf.
   */
  uf?: string
  /**
   * Absent on the holidays of a whole state. In the catalogue it is the only field that sets a
   * city's entry apart from a state's.
   */
  municipio?: string
  /**
   * A full date, not a "MM-DD" pattern. In Maranhão it is 2024-05-30, the very day of Corpus
   * Christi that year, so the boundary day has to count. In Rio de Janeiro it is 2025-10-23, after
   * that year's Corpus Christi, so the first one under the state law is June 4, 2026.
   */
  desde?: Dia
  /**
   * Names the rule and keeps the original day in dia. Santa Catarina's two rows use the first rule
   * and most of Acre's the second; a row without it stays on its date. A new rule needs its name
   * here and its arithmetic where the dates are worked out.
   */
  mover?: 'domingo-seguinte' | 'sexta-da-semana'
}

/**
 * What the catalogue promises beyond the loose form: there is a name, the state is a known one,
 * and the status is filled in. It can still be passed wherever a FeriadoDefinido is expected.
 */
export type FeriadoDoCatalogo = FeriadoDefinido & {
  nome: string
  uf: Uf
  /** Um feriado a confirmar só conta depois que o cliente o põe na agenda dele. */
  status: 'confirmado' | 'a-confirmar'
  /**
   * For information: having a law does not make an entry confirmed. Many confirmed rows have none,
   * and some rows with a law are still to be confirmed.
   */
  lei?: string
  fonteUrl?: string
  /**
   * Tells the person what to check before relying on the holiday. Its presence alone makes the
   * entry "a-confirmar", so removing the text from a row also puts that holiday among those that
   * count by themselves.
   */
  pendencia?: string
  naoIncluir?: string
}

/**
 * What a row may say beyond its day and name. Status is left out so that a row cannot contradict
 * its own pendencia, and the state and city are left out because they come from the table's keys.
 */
type Detalhes = Pick<FeriadoDoCatalogo, 'desde' | 'mover' | 'lei' | 'pendencia'>
/**
 * Keep the order of day and then name: both are strings, so the compiler accepts them swapped. A
 * row without details is a confirmed holiday with no law noted.
 */
type Linha = [dia: DiaDoFeriado, nome: string, detalhes?: Detalhes]

/**
 * Use this constant in the rows instead of typing the day again. montarMunicipio recognises Corpus
 * Christi by comparing this exact text, and the same day written in another way would earn the
 * city a second, unconfirmed entry.
 */
const CORPUS_CHRISTI = 'pascoa+60'
/**
 * Shared by the city rows whose date has no law at hand. The pendencia is its only field, and that
 * is enough to keep the row out of the confirmed list. To confirm such a holiday, drop this
 * constant from its row, and put the law in its place if there is one.
 */
const A_CONFIRMAR: Detalhes = { pendencia: 'Confira na lei do município se a data é feriado.' }
/**
 * Goes with the Corpus Christi that montarMunicipio adds by itself, and with no row written by
 * hand.
 */
const FACULTATIVO: Detalhes = {
  pendencia: 'Em muitos municípios é só ponto facultativo: confira na lei do município se é feriado.',
}
/**
 * Spread together with a law in some state rows: the law is kept for information, yet the
 * pendencia decides the status. January 20 in Acre, for example, cites its law and still comes out
 * as "a-confirmar".
 */
const PELO_DECRETO: Detalhes = {
  pendencia: 'Confira se o decreto do ano o traz como feriado ou ponto facultativo.',
}
/**
 * Spread into each Acre row that follows the Friday rule; June 15, the state's anniversary, goes
 * without it and keeps its date. It has no pendencia, so by itself it leaves a row confirmed. Its
 * field does not clash with those of PELO_DECRETO, so the order in which the two are spread makes
 * no difference.
 */
const ACRE: Detalhes = { mover: 'sexta-da-semana' }

// Confirmado é só o que uma lei em vigor diz, e o resto fica por confirmar: um feriado que falta, a empresa inclui na agenda
// dela; um confirmado, não o pode tirar.
const ESTADUAIS: Record<Uf, Linha[]> = {
  AC: [
    ['01-20', 'Dia do Católico', { ...ACRE, ...PELO_DECRETO, lei: 'Lei 3.137/2016' }],
    ['01-23', 'Dia do Evangélico', { ...ACRE, lei: 'Lei 1.538/2004' }],
    ['03-08', 'Dia Internacional da Mulher', { ...ACRE, lei: 'Lei 1.411/2001' }],
    ['06-15', 'Aniversário do Acre', { lei: 'Lei 14/1964' }],
    ['08-06', 'Início da Revolução Acreana', { ...ACRE, ...PELO_DECRETO }],
    ['09-05', 'Dia da Amazônia', { ...ACRE, lei: 'Lei 1.526/2004' }],
    ['11-17', 'Assinatura do Tratado de Petrópolis', { ...ACRE, lei: 'Lei 57/1965' }],
  ],
  AL: [
    ['06-24', 'São João', { lei: 'Lei 5.508/1993' }],
    ['06-29', 'São Pedro', { lei: 'Lei 5.509/1993' }],
    ['09-16', 'Emancipação Política de Alagoas'],
    ['11-30', 'Dia do Evangélico'],
  ],
  // O 25 de julho deixou de ser feriado no Amapá em 2018: o Supremo derrubou a Lei 1.696/2012 (ADI 4820).
  AP: [
    ['03-19', 'São José', { lei: 'Lei 667/2002' }],
    ['05-15', 'Dia de Cabralzinho', { desde: '2017-01-01' }],
    ['09-13', 'Criação do Território Federal do Amapá'],
  ],
  AM: [['09-05', 'Elevação do Amazonas à Categoria de Província', { lei: 'Lei 25/1977' }]],
  BA: [['07-02', 'Independência da Bahia']],
  CE: [
    ['03-19', 'São José'],
    ['03-25', 'Data Magna do Ceará', { lei: 'Emenda Constitucional 73/2011' }],
  ],
  DF: [['11-30', 'Dia do Evangélico', { lei: 'Lei 963/1995' }]],
  ES: [['pascoa+8', 'Nossa Senhora da Penha', { lei: 'Lei 11.010/2019' }]],
  GO: [
    ['07-26', 'Fundação da Cidade de Goiás', { lei: 'Lei 20.756/2020' }],
    ['10-24', 'Pedra Fundamental de Goiânia', { lei: 'Lei 20.756/2020' }],
  ],
  MA: [
    // A lei esteve suspensa até a justiça do estado e o Supremo a manterem.
    [CORPUS_CHRISTI, 'Corpus Christi', { lei: 'Lei 11.539/2021', desde: '2024-05-30' }],
    ['07-28', 'Adesão do Maranhão à Independência do Brasil', { lei: 'Lei 2.457/1964' }],
  ],
  MT: [],
  MS: [['10-11', 'Criação do Estado']],
  // A data magna de Minas Gerais é 21 de abril, que já é feriado nacional.
  MG: [],
  PA: [['08-15', 'Adesão do Grão-Pará à Independência do Brasil', { lei: 'Lei 5.999/1996' }]],
  PB: [
    [
      '07-26',
      'Homenagem à Memória de João Pessoa',
      { pendencia: 'Confira se a lei estadual em vigor ainda o traz como feriado.' },
    ],
    ['08-05', 'Fundação do Estado e Nossa Senhora das Neves', { lei: 'Lei 3.489/1967' }],
  ],
  // O 19 de dezembro deixou de ser feriado no Paraná com a Lei 18.384/2014.
  PR: [],
  PE: [['03-06', 'Revolução Pernambucana de 1817', { lei: 'Lei 16.059/2017' }]],
  PI: [['10-19', 'Dia do Piauí', { lei: 'Lei 176/1937' }]],
  RJ: [
    ['pascoa-47', 'Carnaval', { lei: 'Lei 5.243/2008' }],
    ['04-23', 'São Jorge', { lei: 'Lei 5.198/2008' }],
    [CORPUS_CHRISTI, 'Corpus Christi', { lei: 'Lei 11.002/2025', desde: '2025-10-23' }],
  ],
  RN: [
    ['08-07', 'Dia do Rio Grande do Norte', { ...PELO_DECRETO, lei: 'Lei 7.831/2000' }],
    ['10-03', 'Mártires de Cunhaú e Uruaçu', { lei: 'Lei 8.913/2006' }],
  ],
  RS: [['09-20', 'Revolução Farroupilha']],
  // O 18 de junho deixou de ser feriado em Rondônia em 2020: o Supremo derrubou a Lei 1.026/2001 (ADI 3940).
  RO: [['01-04', 'Criação do Estado', { lei: 'Lei 2.291/2010' }]],
  RR: [['10-05', 'Criação do Estado']],
  SC: [
    ['08-11', 'Dia do Estado de Santa Catarina', { lei: 'Lei 13.408/2005', mover: 'domingo-seguinte' }],
    ['11-25', 'Santa Catarina de Alexandria', { lei: 'Lei 13.408/2005', mover: 'domingo-seguinte' }],
  ],
  SP: [['07-09', 'Revolução Constitucionalista de 1932', { lei: 'Lei 9.497/1997' }]],
  SE: [['07-08', 'Emancipação Política de Sergipe']],
  TO: [
    ['03-18', 'Autonomia do Estado', { ...PELO_DECRETO, lei: 'Lei 960/1998' }],
    ['08-15', 'Senhor do Bonfim', { lei: 'Lei 4.509/2024', desde: '2024-09-25' }],
    ['09-08', 'Nossa Senhora da Natividade', { lei: 'Lei 627/1993' }],
    ['10-05', 'Criação do Estado', { lei: 'Lei 98/1989' }],
  ],
}

/**
 * Rio de Janeiro is excluded from the type because its capital is already in the table of that
 * state's municipalities, and a line here would list its holidays twice. Every other state must
 * have a key, even with nothing of its own: the Federal District's empty list still yields one
 * entry, the optional Corpus Christi. The city's name is not written here; it comes from CAPITAIS
 * by the same key. Holidays of the state itself do not belong in these rows, since they are
 * already in the catalogue under the state.
 */
const DAS_CAPITAIS: Record<Exclude<Uf, 'RJ'>, Linha[]> = {
  AC: [['12-28', 'Aniversário de Rio Branco']],
  AL: [
    [CORPUS_CHRISTI, 'Corpus Christi'],
    ['08-27', 'Nossa Senhora dos Prazeres'],
    ['12-08', 'Nossa Senhora da Conceição'],
  ],
  AP: [['02-04', 'Aniversário de Macapá']],
  AM: [
    ['10-24', 'Aniversário de Manaus'],
    ['12-08', 'Nossa Senhora da Conceição'],
  ],
  BA: [
    [CORPUS_CHRISTI, 'Corpus Christi', { lei: 'Lei municipal 1.997/1967' }],
    ['06-24', 'São João', { lei: 'Lei municipal 1.997/1967' }],
    ['12-08', 'Nossa Senhora da Conceição da Praia', { lei: 'Lei municipal 1.997/1967' }],
  ],
  CE: [
    ['04-13', 'Aniversário de Fortaleza', A_CONFIRMAR],
    [CORPUS_CHRISTI, 'Corpus Christi', { lei: 'Lei municipal 8.796/2003' }],
    ['08-15', 'Nossa Senhora da Assunção'],
  ],
  DF: [],
  ES: [
    [CORPUS_CHRISTI, 'Corpus Christi'],
    ['09-08', 'Nossa Senhora da Vitória'],
  ],
  GO: [['05-24', 'Nossa Senhora Auxiliadora', { lei: 'Lei municipal 701/1956' }]],
  MA: [
    ['06-29', 'São Pedro'],
    ['09-08', 'Aniversário de São Luís'],
    ['12-08', 'Nossa Senhora da Conceição'],
  ],
  MT: [
    ['04-08', 'Aniversário de Cuiabá'],
    [CORPUS_CHRISTI, 'Corpus Christi'],
    ['12-08', 'Nossa Senhora da Conceição'],
  ],
  MS: [
    ['06-13', 'Santo Antônio'],
    ['08-26', 'Aniversário de Campo Grande'],
  ],
  MG: [
    [CORPUS_CHRISTI, 'Corpus Christi', { lei: 'Lei municipal 1.327/1967' }],
    ['08-15', 'Assunção de Nossa Senhora', { lei: 'Lei municipal 1.327/1967' }],
    ['12-08', 'Imaculada Conceição', { lei: 'Lei municipal 1.327/1967' }],
  ],
  PA: [
    ['01-12', 'Aniversário de Belém'],
    ['12-08', 'Nossa Senhora da Conceição'],
  ],
  PB: [
    ['06-24', 'São João'],
    ['12-08', 'Nossa Senhora da Conceição'],
  ],
  PR: [
    [CORPUS_CHRISTI, 'Corpus Christi'],
    ['09-08', 'Nossa Senhora da Luz dos Pinhais'],
  ],
  PE: [
    ['06-24', 'São João', { lei: 'Lei municipal 9.777/1967' }],
    ['07-16', 'Nossa Senhora do Carmo', { lei: 'Lei municipal 9.777/1967' }],
    ['12-08', 'Nossa Senhora da Conceição', { lei: 'Lei municipal 9.777/1967' }],
  ],
  PI: [
    ['08-16', 'Aniversário de Teresina'],
    ['12-08', 'Nossa Senhora da Conceição'],
  ],
  RN: [
    ['01-06', 'Santos Reis'],
    ['11-21', 'Nossa Senhora da Apresentação'],
  ],
  RS: [
    ['02-02', 'Nossa Senhora dos Navegantes', { lei: 'Lei municipal 4.453/1978' }],
    [CORPUS_CHRISTI, 'Corpus Christi', { lei: 'Lei municipal 4.453/1978' }],
  ],
  RO: [
    ['01-24', 'Instalação do Município', A_CONFIRMAR],
    ['05-24', 'Nossa Senhora Auxiliadora'],
    ['10-02', 'Aniversário de Porto Velho'],
  ],
  RR: [
    ['01-20', 'São Sebastião'],
    ['06-29', 'São Pedro'],
    ['07-09', 'Aniversário de Boa Vista'],
    ['12-08', 'Nossa Senhora da Conceição'],
  ],
  SC: [
    ['03-23', 'Aniversário de Florianópolis'],
    [CORPUS_CHRISTI, 'Corpus Christi'],
  ],
  SP: [
    ['01-25', 'Aniversário de São Paulo', { lei: 'Lei municipal 14.485/2007' }],
    [CORPUS_CHRISTI, 'Corpus Christi', { lei: 'Lei municipal 14.485/2007' }],
  ],
  SE: [
    ['03-17', 'Aniversário de Aracaju'],
    ['06-24', 'São João'],
    ['12-08', 'Nossa Senhora da Conceição'],
  ],
  TO: [
    ['03-19', 'São José'],
    ['05-20', 'Aniversário de Palmas'],
  ],
}

/**
 * The type demands a line for every MunicipioRj, so a name added there stops this from compiling
 * until its holidays are given. The key becomes the municipio of each entry exactly as written,
 * accents included. None of these lists needs Corpus Christi: the state's own row already has it,
 * so montarMunicipio adds nothing to them. Rows with a year, such as the two of November 2024 in
 * the capital, give entries for those days alone and do not return in other years.
 */
const DO_ESTADO_DO_RIO: Record<MunicipioRj, Linha[]> = {
  'Angra dos Reis': [
    ['01-06', 'Aniversário da cidade'],
    ['12-08', 'Nossa Senhora da Conceição'],
  ],
  Aperibé: [
    ['01-20', 'São Sebastião', A_CONFIRMAR],
    ['04-10', 'Emancipação do município', A_CONFIRMAR],
  ],
  Araruama: [
    ['01-20', 'São Sebastião'],
    ['02-06', 'Emancipação do município'],
  ],
  Areal: [
    ['04-10', 'Emancipação do município', A_CONFIRMAR],
    ['09-15', 'Nossa Senhora das Dores', A_CONFIRMAR],
  ],
  'Armação dos Búzios': [
    ['07-26', "Sant'Ana"],
    ['11-12', 'Emancipação do município'],
  ],
  'Arraial do Cabo': [
    ['05-13', 'Emancipação do município'],
    ['09-08', 'Nossa Senhora dos Remédios', A_CONFIRMAR],
  ],
  'Barra do Piraí': [
    ['03-10', 'Emancipação do município'],
    ['07-26', "Sant'Ana"],
  ],
  'Barra Mansa': [
    ['01-20', 'São Sebastião'],
    ['10-03', 'Emancipação do município'],
  ],
  'Belford Roxo': [
    ['04-03', 'Emancipação do município'],
    ['12-08', 'Nossa Senhora da Conceição', A_CONFIRMAR],
  ],
  'Bom Jardim': [['03-05', 'Emancipação do município', A_CONFIRMAR]],
  'Bom Jesus do Itabapoana': [['08-15', 'Festa de agosto', A_CONFIRMAR]],
  'Cabo Frio': [
    ['08-15', 'Nossa Senhora da Assunção'],
    ['11-13', 'Aniversário da cidade'],
  ],
  'Cachoeiras de Macacu': [['05-15', 'Emancipação do município', A_CONFIRMAR]],
  Cambuci: [['12-08', 'Nossa Senhora da Conceição', A_CONFIRMAR]],
  Carapebus: [
    ['03-13', 'Emancipação do município', A_CONFIRMAR],
    ['08-15', 'Nossa Senhora da Glória', A_CONFIRMAR],
  ],
  'Comendador Levy Gasparian': [['12-23', 'Emancipação do município', A_CONFIRMAR]],
  'Campos dos Goytacazes': [
    ['01-15', 'Santo Amaro'],
    ['03-28', 'Aniversário da cidade', A_CONFIRMAR],
    ['08-06', 'Santíssimo Salvador'],
  ],
  Cantagalo: [['10-02', 'Aniversário da cidade', A_CONFIRMAR]],
  'Cardoso Moreira': [['11-30', 'Emancipação do município', A_CONFIRMAR]],
  Carmo: [
    ['07-16', 'Nossa Senhora do Carmo'],
    ['10-13', 'Emancipação do município', A_CONFIRMAR],
  ],
  'Casimiro de Abreu': [['09-15', 'Emancipação do município']],
  'Conceição de Macabu': [
    ['03-15', 'Emancipação do município', A_CONFIRMAR],
    ['12-08', 'Nossa Senhora da Conceição'],
  ],
  Cordeiro: [
    ['09-15', 'Nossa Senhora da Piedade', A_CONFIRMAR],
    ['12-31', 'Emancipação do município', A_CONFIRMAR],
  ],
  'Duas Barras': [
    ['05-08', 'Emancipação do município', A_CONFIRMAR],
    ['12-08', 'Nossa Senhora da Conceição', A_CONFIRMAR],
  ],
  'Duque de Caxias': [
    ['06-13', 'Santo Antônio'],
    ['08-25', 'Dia do patrono da cidade', A_CONFIRMAR],
  ],
  'Engenheiro Paulo de Frontin': [['10-04', 'Emancipação do município', A_CONFIRMAR]],
  Guapimirim: [
    ['09-08', "Nossa Senhora d'Ajuda", A_CONFIRMAR],
    ['11-25', 'Emancipação do município'],
  ],
  'Iguaba Grande': [
    ['06-08', 'Emancipação do município'],
    ['12-08', 'Nossa Senhora da Conceição', A_CONFIRMAR],
  ],
  Itaboraí: [
    ['05-22', 'Emancipação do município'],
    ['06-24', 'São João Batista'],
  ],
  Itaguaí: [
    ['07-05', 'Emancipação do município'],
    ['12-03', 'São Francisco Xavier'],
  ],
  Italva: [['06-12', 'Emancipação do município', A_CONFIRMAR]],
  Itaocara: [
    ['02-04', 'São José de Leonissa', A_CONFIRMAR],
    ['10-28', 'Emancipação do município', A_CONFIRMAR],
  ],
  Itaperuna: [
    ['03-19', 'São José'],
    ['05-10', 'Emancipação do município'],
  ],
  Itatiaia: [
    ['03-19', 'São José', A_CONFIRMAR],
    ['06-01', 'Emancipação do município'],
  ],
  Japeri: [
    ['06-30', 'Emancipação do município'],
    ['12-08', 'Nossa Senhora da Conceição', A_CONFIRMAR],
  ],
  'Laje do Muriaé': [['09-15', 'Nossa Senhora da Piedade', A_CONFIRMAR]],
  Macaé: [
    ['06-24', 'São João Batista'],
    ['07-29', 'Aniversário da cidade'],
  ],
  Macuco: [
    ['06-24', 'São João Batista', A_CONFIRMAR],
    ['12-28', 'Emancipação do município', A_CONFIRMAR],
  ],
  Magé: [
    ['06-09', 'Aniversário da cidade'],
    ['09-15', 'Nossa Senhora da Piedade', A_CONFIRMAR],
  ],
  Mangaratiba: [
    ['09-08', 'Nossa Senhora da Guia', A_CONFIRMAR],
    ['11-11', 'Emancipação do município'],
  ],
  Maricá: [
    ['05-26', 'Aniversário da cidade'],
    ['08-15', 'Nossa Senhora do Amparo'],
  ],
  Mendes: [['07-11', 'Emancipação do município', A_CONFIRMAR]],
  Mesquita: [
    ['09-25', 'Emancipação do município'],
    ['11-27', 'Nossa Senhora das Graças', A_CONFIRMAR],
  ],
  'Miguel Pereira': [
    ['06-13', 'Santo Antônio', A_CONFIRMAR],
    ['10-25', 'Emancipação do município'],
  ],
  Miracema: [
    ['05-03', 'Emancipação do município', A_CONFIRMAR],
    ['06-13', 'Santo Antônio', A_CONFIRMAR],
  ],
  Natividade: [['09-08', 'Nossa Senhora da Natividade', A_CONFIRMAR]],
  Nilópolis: [
    ['08-21', 'Emancipação do município'],
    ['12-08', 'Nossa Senhora da Conceição', A_CONFIRMAR],
  ],
  Niterói: [
    ['06-24', 'São João Batista'],
    ['11-22', 'Aniversário da cidade'],
  ],
  'Nova Friburgo': [
    ['05-16', 'Aniversário da cidade'],
    ['06-24', 'São João Batista'],
  ],
  'Nova Iguaçu': [
    ['01-15', 'Aniversário da cidade'],
    ['06-13', 'Santo Antônio'],
  ],
  Paracambi: [
    ['06-29', 'São Pedro e São Paulo', A_CONFIRMAR],
    ['08-08', 'Emancipação do município'],
  ],
  'Paraíba do Sul': [
    ['01-15', 'Emancipação do município', A_CONFIRMAR],
    ['06-29', 'São Pedro e São Paulo', A_CONFIRMAR],
  ],
  Paraty: [
    ['02-28', 'Emancipação do município'],
    ['09-08', 'Nossa Senhora dos Remédios'],
  ],
  'Paty do Alferes': [
    ['12-08', 'Nossa Senhora da Conceição', A_CONFIRMAR],
    ['12-15', 'Emancipação do município', A_CONFIRMAR],
  ],
  Petrópolis: [
    ['03-16', 'Aniversário da cidade'],
    ['06-29', 'Dia do Colono Alemão'],
  ],
  Pinheiral: [['06-13', 'Emancipação do município']],
  Piraí: [
    ['07-26', "Sant'Ana", A_CONFIRMAR],
    ['10-17', 'Aniversário da cidade'],
  ],
  Porciúncula: [['06-13', 'Santo Antônio', A_CONFIRMAR]],
  'Porto Real': [['11-05', 'Emancipação do município', A_CONFIRMAR]],
  Quatis: [
    ['10-07', 'Nossa Senhora do Rosário', A_CONFIRMAR],
    ['11-25', 'Emancipação do município', A_CONFIRMAR],
  ],
  Queimados: [
    ['11-25', 'Emancipação do município'],
    ['12-08', 'Nossa Senhora da Conceição', A_CONFIRMAR],
  ],
  Quissamã: [['01-04', 'Emancipação do município', A_CONFIRMAR]],
  Resende: [
    ['09-29', 'Aniversário da cidade'],
    ['12-08', 'Nossa Senhora da Conceição'],
  ],
  'Rio Bonito': [
    ['05-07', 'Emancipação do município'],
    ['12-08', 'Nossa Senhora da Conceição'],
  ],
  'Rio Claro': [['05-19', 'Emancipação do município', A_CONFIRMAR]],
  'Rio das Flores': [
    ['03-17', 'Emancipação do município', A_CONFIRMAR],
    ['10-15', "Santa Teresa d'Ávila", A_CONFIRMAR],
  ],
  'Rio das Ostras': [
    ['04-10', 'Emancipação do município'],
    ['12-08', 'Nossa Senhora da Conceição'],
  ],
  'Rio de Janeiro': [
    ['01-20', 'São Sebastião', { lei: 'Lei municipal 5.146/2010' }],
    ['2024-11-18', 'Cúpula do G20'],
    ['2024-11-19', 'Cúpula do G20'],
  ],
  'Santa Maria Madalena': [
    ['06-08', 'Emancipação do município', A_CONFIRMAR],
    ['07-22', 'Santa Maria Madalena'],
  ],
  'Santo Antônio de Pádua': [['06-13', 'Santo Antônio']],
  'São Francisco de Itabapoana': [['01-18', 'Emancipação do município', A_CONFIRMAR]],
  'São Fidélis': [['04-24', 'São Fidélis']],
  'São Gonçalo': [
    ['01-10', 'São Gonçalo do Amarante'],
    ['09-22', 'Emancipação do município'],
  ],
  'São João da Barra': [
    ['06-17', 'Aniversário da cidade'],
    ['06-24', 'São João Batista'],
  ],
  'São João de Meriti': [
    ['06-24', 'São João Batista'],
    ['08-21', 'Emancipação do município'],
  ],
  'São José de Ubá': [['03-19', 'São José', A_CONFIRMAR]],
  'São José do Vale do Rio Preto': [['12-15', 'Emancipação do município', A_CONFIRMAR]],
  'São Pedro da Aldeia': [
    ['05-16', 'Aniversário da cidade'],
    ['06-29', 'São Pedro'],
  ],
  'São Sebastião do Alto': [
    ['01-20', 'São Sebastião'],
    ['04-17', 'Emancipação do município', A_CONFIRMAR],
  ],
  Sapucaia: [
    ['06-13', 'Santo Antônio', A_CONFIRMAR],
    ['12-07', 'Emancipação do município', A_CONFIRMAR],
  ],
  Saquarema: [
    ['05-08', 'Emancipação do município'],
    ['09-08', 'Nossa Senhora de Nazaré'],
  ],
  // A emancipação de Seropédica é 12 de outubro, que já é feriado nacional.
  Seropédica: [['10-01', 'Santa Teresinha', A_CONFIRMAR]],
  'Silva Jardim': [['05-08', 'Emancipação do município', A_CONFIRMAR]],
  Sumidouro: [
    ['06-10', 'Emancipação do município', A_CONFIRMAR],
    ['12-08', 'Nossa Senhora da Conceição', A_CONFIRMAR],
  ],
  Tanguá: [['12-28', 'Emancipação do município', A_CONFIRMAR]],
  Teresópolis: [
    ['07-06', 'Aniversário da cidade'],
    ['10-15', "Santa Teresa d'Ávila"],
  ],
  'Trajano de Moraes': [['04-25', 'Emancipação do município', A_CONFIRMAR]],
  'Três Rios': [
    ['01-20', 'São Sebastião'],
    ['12-14', 'Emancipação do município'],
  ],
  Valença: [
    ['08-15', 'Nossa Senhora da Glória'],
    ['09-29', 'Aniversário da cidade'],
  ],
  'Varre-Sai': [['01-20', 'São Sebastião', A_CONFIRMAR]],
  Vassouras: [
    ['09-29', 'Aniversário da cidade'],
    ['12-08', 'Nossa Senhora da Conceição'],
  ],
  'Volta Redonda': [
    ['06-13', 'Santo Antônio', A_CONFIRMAR],
    ['07-17', 'Emancipação do município'],
  ],
}

/**
 * Turns the rows of one place into entries. Without a municipality the key is left out altogether
 * instead of being set to undefined, and a row without details spreads nothing. Status is worked
 * out from pendencia, the only thing that decides it. For example, the row of December 28 in the
 * AC list of capitals has no details and comes out confirmed, with uf AC and the name of that
 * capital; April 13 in Fortaleza carries A_CONFIRMAR and comes out as "a-confirmar".
 */
const montar = (uf: Uf, municipio: string | undefined, linhas: Linha[]): FeriadoDoCatalogo[] =>
  linhas.map(([dia, nome, detalhes]) => ({
    nome,
    dia,
    uf,
    ...(municipio && { municipio }),
    ...detalhes,
    status: detalhes?.pendencia ? 'a-confirmar' : 'confirmado',
  }))

/**
 * Adds Corpus Christi, to be confirmed, when neither the city nor its state lists it. Manaus has
 * two rows and its state has no Corpus Christi, so it ends with three entries. Fortaleza has its
 * own, backed by a law, and São Luís is covered by Maranhão's, so both lists pass through as they
 * are. Looking at the state's rows as well avoids an unconfirmed city entry beside the state's
 * holiday. The added row goes into a new array, so the tables themselves stay unchanged.
 */
const montarMunicipio = (uf: Uf, municipio: string, linhas: Linha[]): FeriadoDoCatalogo[] =>
  montar(
    uf,
    municipio,
    [...linhas, ...ESTADUAIS[uf]].some(([dia]) => dia === CORPUS_CHRISTI)
      ? linhas
      : [...linhas, [CORPUS_CHRISTI, 'Corpus Christi', FACULTATIVO]],
  )

/**
 * Object.entries gives its keys back as plain strings, and the cast restores Uf. That holds only
 * for tables whose keys are states, so do not use it on the one keyed by municipality. Entries
 * keep the order in which the table is written, and the catalogue inherits that order.
 */
const porUf = <T>(tabela: Record<string, T>) => Object.entries(tabela) as [Uf, T][]

/** Feriados de todos os estados, das capitais e dos municípios do estado do Rio de Janeiro, também os a confirmar. */
export const CATALOGO_DE_FERIADOS: readonly FeriadoDoCatalogo[] = [
  ...porUf(ESTADUAIS).flatMap(([uf, linhas]) => montar(uf, undefined, linhas)),
  ...porUf(DAS_CAPITAIS).flatMap(([uf, linhas]) => montarMunicipio(uf, CAPITAIS[uf], linhas)),
  ...Object.entries(DO_ESTADO_DO_RIO).flatMap(([municipio, linhas]) => montarMunicipio('RJ', municipio, linhas)),
]

/** Os que contam por si: só os confirmados. */
export const FERIADOS_ESTADUAIS_E_MUNICIPAIS: readonly FeriadoDoCatalogo[] = CATALOGO_DE_FERIADOS.filter(
  f => f.status === 'confirmado',
)
