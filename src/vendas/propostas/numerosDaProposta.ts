import { formatarPercentual } from '@/data/texto/numeros'
import { partesDoPreco } from '../precos/partesDoPreco'
import type { Armamento, LinhaDoPreco, ResultadoDoPreco } from '../precos/tipos'
import type { DadosDoDocumento } from './tipos'

/** O que o cliente paga por mês, já com o desconto. */
export const totalMensalDaProposta = (
  { descontoCentavos = 0 }: Pick<DadosDoDocumento, 'descontoCentavos'>,
  { totalMensalCentavos }: Pick<ResultadoDoPreco, 'totalMensalCentavos'>,
): number => totalMensalCentavos - descontoCentavos

/** O que está no total e não é de posto nenhum: sem isto, quem soma as linhas da tabela chega a outro valor. */
export function foraDosPostos(
  { descontoCentavos }: Pick<DadosDoDocumento, 'descontoCentavos'>,
  { linhas, estrutura, totalMensalCentavos }: Pick<ResultadoDoPreco, 'linhas' | 'estrutura' | 'totalMensalCentavos'>,
): { rotulo: string; centavos: number }[] {
  const dosPostos = linhas.reduce((soma, { precoTotalCentavos }) => soma + precoTotalCentavos, 0)
  return [
    // A tabela dos equipamentos diz só o custo deles.
    ...(estrutura
      ? [{ rotulo: 'Equipamentos, com administração e tributos', centavos: totalMensalCentavos - dosPostos }]
      : []),
    ...(descontoCentavos ? [{ rotulo: 'Desconto', centavos: -descontoCentavos }] : []),
  ]
}

export interface ParteDaComposicao {
  rotulo: string
  centavos: number
  /** Do total: "12,5%". */
  pct: string
}

/** Do que é feito o preço. O lucro não tem linha própria: as partes não somam o total. */
export function composicaoDoPreco(
  resultado: Pick<ResultadoDoPreco, 'linhas' | 'estrutura' | 'totalMensalCentavos'>,
): ParteDaComposicao[] {
  const partes = partesDoPreco(resultado)
  const linhas: [rotulo: string, centavos: number, sempre: boolean][] = [
    ['Remuneração da equipe', partes.salario + partes.adicionais, true],
    ['Encargos sociais e provisões', partes.encargos, true],
    ['Uniforme, EPI, transporte e alimentação', partes.insumos, true],
    ['Reposição de férias e faltas', partes.reposicao, partes.reposicao > 0],
    ['Equipamentos e estrutura do contrato', partes.estrutura, Boolean(resultado.estrutura)],
    ['Administração, supervisão e sistema', partes.administracao, true],
    ['Tributos sobre o faturamento', partes.imposto, true],
  ]
  const total = Math.max(1, resultado.totalMensalCentavos)
  return linhas
    .filter(([, , aparece]) => aparece)
    .map(([rotulo, centavos]) => ({ rotulo, centavos, pct: formatarPercentual((centavos * 100) / total, 1) }))
}

const ROTULOS_DO_ARMAMENTO: Readonly<Record<Armamento, string>> = {
  desarmado: 'Desarmado',
  'nao-letal': 'Arma não letal',
  armado: 'Armado',
}

export const rotuloDoArmamento = (armamento: Armamento): string => ROTULOS_DO_ARMAMENTO[armamento] ?? ''

const HORARIO = /(\d{1,2})(?::|h)(\d{2})?/g

/** "07:00 às 19:00" são 12 horas; sem os dois horários, nulo. */
function horasDoTurno(turno: string): number | null {
  if (/\b24\s*h/i.test(turno)) return 24
  const [entrada, saida] = [...turno.matchAll(HORARIO)].map(([, h, min = '0']) => Number(h) + Number(min) / 60)
  return entrada === undefined || saida === undefined ? null : (saida - entrada + 24) % 24 || 24
}

/** Quantas horas por dia os postos ficam cobertos; nulo se algum não diz o horário. */
export function horasPorDiaDosPostos({ linhas }: Pick<ResultadoDoPreco, 'linhas'>): number | null {
  const horas = linhas.map(({ turno }) => horasDoTurno(turno))
  if (!horas.length || horas.includes(null)) return null
  return Math.round(linhas.reduce((soma, { postos = 1 }, i) => soma + horas[i]! * postos, 0) * 10) / 10
}

/** O que se diz depois da função: quem pediu duas portarias tem de as ler na tabela. */
export const postosDaLinha = ({ postos = 1 }: Pick<LinhaDoPreco, 'postos'>): string =>
  postos > 1 ? ` · ${postos} postos` : ''

export const quantosPostos = ({ linhas }: Pick<ResultadoDoPreco, 'linhas'>): number =>
  linhas.reduce((soma, { postos = 1 }) => soma + postos, 0)
