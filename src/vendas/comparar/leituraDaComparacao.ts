/*
 * Turns a compared scale into the labels and cell texts shared by the screen and the printed
 * report. situacaoDaEscala picks one status per option, while the row list pairs a label with a
 * function that reads its text from an option. Both outputs walk the rows in array order and run
 * those functions across the scales, so a row added here appears in both.
 */
import { formatarCentavos } from '@/data/texto/dinheiro'
import { emPessoas } from '../precos/precoPosto'
import type { CustoPorPessoa, OpcaoDeEscala } from './compararEscalas'

export type TomDaEscala = 'neutro' | 'grave' | 'ok' | 'atencao'

export function situacaoDaEscala(
  opcao: OpcaoDeEscala,
  maisBarata: string | null,
): { rotulo: string; tom: TomDaEscala } {
  if (!opcao.cabe) return { rotulo: 'Não cabe', tom: 'neutro' }
  // Tested before the lowest cost, so an option with a grave warning keeps this label even when
  // its tipo equals maisBarata.
  if (opcao.avisos.some(({ grave }) => grave)) return { rotulo: 'Fora da lei no contrato', tom: 'grave' }
  if (opcao.tipo === maisBarata) return { rotulo: 'Menor custo', tom: 'ok' }
  if (opcao.precoMensalCentavos === null) return { rotulo: 'Falta dado', tom: 'atencao' }
  return { rotulo: 'Cabe', tom: 'neutro' }
}

/** Uma escala fora da lei pode custar menos que a mais barata das que se comparam. */
export const diferencaPorMes = (centavos: number): string =>
  `${formatarCentavos(Math.abs(centavos))} ${centavos < 0 ? 'a menos' : 'a mais'} por mês`

const SEM_DADO = '—'
const COMPONENTES: readonly [rotulo: string, campo: keyof CustoPorPessoa][] = [
  ['Salário', 'salarioCentavos'],
  ['Periculosidade e insalubridade', 'riscoCentavos'],
  ['Adicional noturno', 'noturnoCentavos'],
  ['Hora extra da escala', 'extrasCentavos'],
  ['DSR', 'dsrCentavos'],
  ['Feriado trabalhado', 'feriadoCentavos'],
  ['Encargos sociais', 'encargosCentavos'],
  ['Vale-transporte', 'valeTransporteCentavos'],
  ['Refeição', 'refeicaoCentavos'],
  ['Uniforme, EPI e outros', 'outrosInsumosCentavos'],
  ['Intervalo pago', 'intervaloCentavos'],
]

export interface LinhaDoLadoALado {
  rotulo: string
  texto: (opcao: OpcaoDeEscala) => string
  /** Em negrito, com um risco por cima. */
  total?: true
  /** Um pedaço do custo de cada pessoa. */
  componente?: true
}

/**
 * Zero is a number and prints as money; the dash is for null and for the undefined that a missing
 * porPessoa yields.
 */
const emDinheiro = (centavos: number | null | undefined) =>
  typeof centavos === 'number' ? formatarCentavos(centavos) : SEM_DADO
/**
 * Serves the staffing rows: an option that does not fit gets a dash and its reader is not called.
 * Cost rows rely on emDinheiro, which tests the value itself.
 */
const seCabe = (texto: (opcao: OpcaoDeEscala) => string) => (opcao: OpcaoDeEscala) =>
  opcao.cabe ? texto(opcao) : SEM_DADO

/** As linhas da tabela da tela e do papel, depois da situação. */
export const LINHAS_DO_LADO_A_LADO: readonly LinhaDoLadoALado[] = [
  {
    rotulo: 'Turnos por dia',
    // An empty shift list joins to an empty string and falls through to the dash. LadoALado
    // replaces this exact separator with line breaks, so the two must change together.
    texto: ({ turnos }) => turnos.map(({ inicio, fim }) => `${inicio}–${fim}`).join(' · ') || SEM_DADO,
  },
  { rotulo: 'Titulares', texto: seCabe(({ titulares }) => emPessoas(titulares)) },
  {
    rotulo: 'Pessoas a contratar',
    total: true,
    texto: seCabe(({ pessoas }) => (pessoas ? emPessoas(pessoas) : SEM_DADO)),
  },
  { rotulo: 'Dias por pessoa no mês', texto: seCabe(({ diasPorPessoaMes }) => String(diasPorPessoaMes)) },
  ...COMPONENTES.map(
    ([rotulo, campo]): LinhaDoLadoALado => ({
      rotulo,
      componente: true,
      texto: ({ porPessoa }) => emDinheiro(porPessoa?.[campo]),
    }),
  ),
  { rotulo: 'Custo por pessoa', total: true, texto: ({ porPessoa }) => emDinheiro(porPessoa?.custoCentavos) },
  { rotulo: 'Custo do posto no mês', total: true, texto: opcao => emDinheiro(opcao.custoMensalCentavos) },
  { rotulo: 'Preço de venda no mês', total: true, texto: opcao => emDinheiro(opcao.precoMensalCentavos) },
]
