/*
 * Builds the demonstration data for payroll rubrics: one config document with the rubrics that can
 * be launched by hand, and one table row per rubric and company. RUBRICAS feeds both outputs,
 * while IMPORTADAS feeds the table rows alone. `gerar` derives a start date from the day it
 * receives, and that date runs through the validity months and the timestamps, so the data keeps
 * the same age whenever it is generated. It depends on the 'cadastro' part, declared in
 * `depoisDe`.
 */
import { SERVICOS, VIGILANCIA } from '@/cadastro/demonstracao/empresas'
import { type Dia, somarMeses } from '@/data/calendario/dias'
import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import type { VerbaDaFolha } from '@/folha/verbas'
import type { Incidencias } from './incidencias'
import type { DadosDaRubrica, RubricaDaEmpresa } from './rubricaDaEmpresa'
import type { RubricaLancavel } from './rubricasLancaveis'

/**
 * Stamped on the launchable list and on the table rows alike, so code plus table identifies the
 * same rubric on both sides.
 */
const TABELA = 'PROPRIA'
const SALARIAL = { codIncCP: '11', codIncIRRF: '11', codIncFGTS: '11' }
const SO_NO_IR = { codIncCP: '00', codIncIRRF: '11', codIncFGTS: '00' }
/**
 * The "does not apply" code is '9' for IRRF but '00' for the other two. The rows below spread this
 * base and then override single fields, so an override has to come after the spread.
 */
const NAO_INCIDE = { codIncCP: '00', codIncIRRF: '9', codIncFGTS: '00' }

/**
 * The first half of the pair becomes a table row, and the second says how the launch is calculated
 * and goes to the config document. `dscRubr` is made a required string because it also serves as
 * the `nome` of the launchable rubric.
 */
const RUBRICAS: [Omit<DadosDaRubrica, 'ideTabRubr'> & { dscRubr: string }, Partial<RubricaLancavel>][] = [
  [
    { codRubr: '150', dscRubr: 'Gratificação de líder', natRubr: '1211', tpRubr: '1', ...SALARIAL },
    {
      modo: 'percentual',
      percentualPadrao: 15,
      recorrentePorPadrao: true,
      motivosPadrao: ['Líder de equipe no posto'],
    },
  ],
  [
    { codRubr: '210', dscRubr: 'Prêmio de assiduidade', natRubr: '2501', tpRubr: '1', ...SO_NO_IR },
    { modo: 'informado', valorPadraoCentavos: 12_000, motivosPadrao: ['Mês sem falta nem atraso'] },
  ],
  [
    { codRubr: '320', dscRubr: 'Auxílio celular', natRubr: '1629', tpRubr: '1', ...NAO_INCIDE },
    { modo: 'fixo', valorPadraoCentavos: 4_500, recorrentePorPadrao: true },
  ],
  [
    { codRubr: '397', dscRubr: 'Atrasos', natRubr: '9207', tpRubr: '2', ...SALARIAL },
    { modo: 'horas', motivosPadrao: ['Atrasos somados no mês'] },
  ],
]

/**
 * Read by position in `rubricasDaEmpresa`, so the order matters. A row without the last element
 * gets `verba` null there, meaning that no payroll item is tied to it.
 */
type Linha = [codigo: string, nome: string, natureza: string, tipo: string, Incidencias, verba?: VerbaDaFolha]

/** A tabela que veio do sistema anterior: as ligadas, as que batem, as que pedem decisão e as que ninguém usa. */
const IMPORTADAS: Linha[] = [
  ['001', 'Salário', '1000', '1', SALARIAL, 'salarioBase'],
  ['050', 'Horas extras', '1003', '1', SALARIAL, 'horaExtra'],
  ['390', 'Faltas', '9207', '2', SALARIAL, 'descontoFaltas'],
  ['025', 'Adicional noturno', '1205', '1', SALARIAL, 'adicionalNoturno'],
  ['903', 'INSS', '9201', '2', { ...NAO_INCIDE, codIncCP: '31', codIncIRRF: '41' }, 'inss'],
  ['914', 'IRRF', '9203', '2', { ...NAO_INCIDE, codIncIRRF: '31' }, 'irrf'],

  ['030', 'Periculosidade', '1203', '1', SALARIAL],
  ['040', 'DSR s/ horas extras', '1012', '1', SALARIAL],
  ['060', 'Salário-família', '1409', '1', { ...NAO_INCIDE, codIncCP: '51' }],
  ['100', 'Férias', '1016', '1', { ...SALARIAL, codIncIRRF: '13' }],
  ['101', '1/3 sobre férias', '1017', '1', { ...SALARIAL, codIncIRRF: '13' }],
  ['604', 'Desc. vale-transporte', '9216', '2', NAO_INCIDE],
  ['620', 'Seguro de vida', '9250', '2', NAO_INCIDE],
  ['640', 'Cesta básica', '9243', '2', NAO_INCIDE],

  ['031', 'Insalubridade 20%', '1202', '1', SALARIAL],
  ['032', 'Insalubridade 40%', '1202', '1', SALARIAL],
  ['051', 'Hora extra 50%', '1003', '1', SALARIAL],
  ['052', 'Hora extra 100%', '1003', '1', SALARIAL],
  ['600', 'Vale-refeição', '9241', '2', { ...NAO_INCIDE, codIncIRRF: '79' }],
  ['610', 'Plano de saúde', '9219', '2', NAO_INCIDE],
  ['650', 'Adiantamento de salário', '9200', '2', NAO_INCIDE],

  ['070', 'Horas de treinamento', '1099', '1', SALARIAL],
  ['075', 'Intrajornada não concedida', '1006', '1', SALARIAL],
  ['160', 'Anuênio 1%', '1206', '1', SALARIAL],
  ['170', 'Comissões', '1207', '1', SALARIAL],
  ['310', 'Diária de viagem', '1650', '1', { ...NAO_INCIDE, codIncIRRF: '72' }],
  ['330', 'Auxílio-creche', '1406', '1', { ...NAO_INCIDE, codIncIRRF: '79' }],
  ['340', 'Ajuda de custo mensal', '1603', '1', { ...NAO_INCIDE, codIncIRRF: '73' }],
  ['350', 'Participação nos lucros', '1300', '1', { ...NAO_INCIDE, codIncIRRF: '14' }],
  ['660', 'Mensalidade sindical', '9231', '2', NAO_INCIDE],
  ['670', 'Convênio farmácia', '9258', '2', NAO_INCIDE],
  ['680', 'Danos e prejuízos', '9270', '2', NAO_INCIDE],
  ['690', 'Pensão alimentícia', '9213', '2', { ...NAO_INCIDE, codIncIRRF: '51' }],
  ['990', 'Base do FGTS', '9902', '3', NAO_INCIDE],
  ['991', 'FGTS do mês', '9908', '3', NAO_INCIDE],
  ['995', 'Abono de feira', '', '1', NAO_INCIDE],
]

/**
 * These codes get neither `noGoverno` nor `conferidaEm`, which leaves the demonstration with rows
 * not yet accepted next to accepted ones.
 */
const NAO_ENVIADAS = ['620', '640', '995']
/**
 * These three carry a verba in IMPORTADAS and are marked as linked by the system. The other linked
 * rows, '001', '050' and '390', have the verba but no such mark.
 */
const LIGADAS_DE_NOITE = ['025', '903', '914']

function rubricasDaEmpresa(empresaId: string, desde: Dia): RubricaDaEmpresa[] {
  const importadas = IMPORTADAS.map(([codRubr, dscRubr, natRubr, tpRubr, incidencias, verba = null]) => ({
    codRubr,
    dscRubr,
    natRubr,
    tpRubr,
    verba,
    ...incidencias,
  }))
  // One timestamp serves the acceptance, the start of the verba and the system link, so the three
  // agree within a row.
  const em = `${desde}T05:40:00.000Z`
  // Both companies receive the same codes, so the id includes the company to stay unique.
  // `iniValid` keeps the month of the day: '2024-03-15' becomes '2024-03'. In the two conditional
  // spreads a false condition adds no field at all, so the key is absent rather than false or
  // undefined.
  return [...RUBRICAS.map(([dados]) => dados), ...importadas].map(dados => ({
    id: `rubrica-${empresaId}-${dados.codRubr}`,
    tipo: 'rubrica',
    codigo: dados.codRubr,
    empresaId,
    iniValid: desde.slice(0, 7),
    fimValid: null,
    dados: { ...dados, ideTabRubr: TABELA },
    origemDaLinha: { tipo: 'planilha', arquivo: 'rubricas.xlsx' },
    ...(!NAO_ENVIADAS.includes(dados.codRubr) && { noGoverno: 'aceita', conferidaEm: em }),
    ...(LIGADAS_DE_NOITE.includes(dados.codRubr) && { verbaDesde: em, ligadaPeloSistema: { em } }),
  }))
}

export const parte: ParteDaDemonstracao = {
  depoisDe: ['cadastro'],
  gerar(hoje) {
    const desde = somarMeses(hoje, -24)
    // Launching by hand is released for SERVICOS alone. VIGILANCIA gets the same four rubrics in
    // its table but no release, so the demonstration shows both situations. `calculo` is spread
    // after the identifying fields and before `ligadaEm` and `ligadaPor`.
    const rubricasLancaveis = RUBRICAS.map(
      ([{ codRubr, dscRubr }, calculo]): RubricaLancavel => ({
        empresaId: SERVICOS,
        codRubr,
        ideTabRubr: TABELA,
        nome: dscRubr,
        ...calculo,
        ligadaEm: `${desde}T13:00:00.000Z`,
        ligadaPor: 'Departamento Pessoal',
      }),
    )
    // Four own rubrics plus 36 imported ones make 40 rows per company, so 80 rows for the two, and
    // 81 documents with the config one.
    const linhas = [SERVICOS, VIGILANCIA].flatMap(empresaId => rubricasDaEmpresa(empresaId, desde))
    return [
      documento('config', { id: 'dp', rubricasLancaveis }),
      ...linhas.map(linha => documento('esocial_tabelas', linha)),
    ]
  },
}
