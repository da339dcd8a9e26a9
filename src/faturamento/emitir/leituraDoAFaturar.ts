import { type Dia, ehMes, type Mes } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import type { LinhaDeCsv } from '@/data/csv/csv'
import { pluralizar } from '@/data/texto/basico'
import { decimalDosCentavos, formatarCentavos } from '@/data/texto/dinheiro'
import { comVirgula } from '@/data/texto/numeros'
import { comoLista, normalizarCompetencia, paraCentavos } from '../fatura/leitura'
import type { ItemAFaturar, ResultadoDoAFaturar } from './tipos'
import { somaDoCampo } from './totais'

export const ROTULOS_DA_ORIGEM = {
  contrato: 'Contrato',
  medicao: 'Medição',
  avulsa: 'Avulsa ou adicional',
  evento: 'Evento',
} as const
export const ROTULOS_DO_PRAZO = { bloqueado: 'Bloqueado', atrasado: 'Atrasado', no_prazo: 'No prazo' } as const

export const textoDaJanela = ({
  limiteMeses,
  desde,
  ate,
}: Pick<ResultadoDoAFaturar, 'limiteMeses' | 'desde' | 'ate'>): string =>
  `Olhando ${limiteMeses} meses para trás: de ${diaBr(desde)} a ${diaBr(ate)}. Pendência mais antiga que isso não aparece aqui.`

export const quantoValem = (itens: readonly ItemAFaturar[]): string =>
  `${pluralizar(itens.length, 'item', 'itens')} · ${formatarCentavos(somaDoCampo(itens, 'brutoCentavos'))}`

type Nome = (id: string | undefined) => string | undefined

const COLUNAS = {
  cliente: (item, nomeDoCliente) => (nomeDoCliente(item.clienteId) ?? '').toLocaleLowerCase('pt-BR'),
  competencia: item => item.competencia,
  bruto: item => paraCentavos(item.brutoCentavos),
  liquido: item => paraCentavos(item.liquidoCentavos),
  data: item => item.dataPrevista,
  situacao: item => Object.keys(ROTULOS_DO_PRAZO).indexOf(item.situacao),
} satisfies Record<string, (item: ItemAFaturar, nomeDoCliente: Nome) => string | number>

const EM_PORTUGUES = new Intl.Collator('pt-BR')

export function ordenarAFaturar(
  itens: readonly ItemAFaturar[],
  coluna: keyof typeof COLUNAS | null,
  direcao: 'asc' | 'desc',
  nomeDoCliente: Nome,
): ItemAFaturar[] {
  if (!coluna) return [...itens]
  const comparar = (a: string | number, b: string | number) =>
    typeof a === 'number' && typeof b === 'number' ? a - b : EM_PORTUGUES.compare(String(a), String(b))
  return itens
    .map(item => ({ item, valor: COLUNAS[coluna](item, nomeDoCliente) }))
    .sort((a, b) => (direcao === 'desc' ? comparar(b.valor, a.valor) : comparar(a.valor, b.valor)))
    .map(({ item }) => item)
}

export const retencoesDaLinha = ({ retencoes }: ItemAFaturar) =>
  comoLista(retencoes?.itens)
    .map(({ id, rotulo, pct, valorCentavos }) => ({
      rotulo: rotulo || id || 'Retenção',
      pct: Number.isFinite(pct) && pct > 0 ? pct : null,
      centavos: paraCentavos(valorCentavos),
    }))
    .filter(({ centavos }) => centavos)

const emReais = (centavos: number): string => comVirgula(decimalDosCentavos(paraCentavos(centavos)))

export const linhasCsvDoAFaturar = (
  itens: readonly ItemAFaturar[],
  nomes: Record<'cliente' | 'contrato' | 'empresa', Nome> & { postos: (ids: string[]) => string },
): LinhaDeCsv[] =>
  itens.map(({ reajusteAplicado: reajuste, ...item }) => ({
    Origem: ROTULOS_DA_ORIGEM[item.origem],
    Cliente: nomes.cliente(item.clienteId) ?? '',
    Contrato: nomes.contrato(item.contratoId) ?? '',
    Descrição: item.descricao,
    Postos: nomes.postos(item.postoIds),
    Empresa: nomes.empresa(item.empresaId) ?? '',
    Competência: item.competencia,
    'Previsto (R$)': emReais(item.previstoCentavos),
    'Glosas (R$)': emReais(item.glosaCentavos),
    Reajuste: reajuste ? `${comVirgula(reajuste.percentualPct)}% ${reajuste.indice}`.trim() : '',
    'Bruto (R$)': emReais(item.brutoCentavos),
    'Retenções (R$)': emReais(item.retidoCentavos),
    'Líquido (R$)': emReais(item.liquidoCentavos),
    'Data prevista': diaBr(item.dataPrevista),
    Vencimento: diaBr(item.dataVencimento),
    'Enviar até': diaBr(item.envioAte),
    'Nota até (cliente)': diaBr(item.limiteDoCliente),
    Situação: ROTULOS_DO_PRAZO[item.situacao],
    Impede: item.motivos.join(' | '),
    Avisos: item.alertas.join(' | '),
  }))

export const faixasDeIdadeDoAFaturar = [
  { id: 'ate1', rotulo: 'Até 1 mês', ateMeses: 1 },
  { id: 'ate3', rotulo: '2 a 3 meses', ateMeses: 3 },
  { id: 'ate6', rotulo: '4 a 6 meses', ateMeses: 6 },
  { id: 'ate12', rotulo: '7 a 12 meses', ateMeses: 12 },
  { id: 'mais12', rotulo: 'Mais de 1 ano', ateMeses: Number.POSITIVE_INFINITY },
] as const

const emMeses = (mes: Mes): number => Number(mes.slice(0, 4)) * 12 + Number(mes.slice(5))

export function faixaDoAFaturar({ competencia }: Pick<ItemAFaturar, 'competencia'>, hoje: Dia) {
  const mesDeHoje = normalizarCompetencia(hoje)
  if (!mesDeHoje || !ehMes(competencia)) return null
  const idade = emMeses(mesDeHoje) - emMeses(competencia)
  return faixasDeIdadeDoAFaturar.find(({ ateMeses }) => idade <= ateMeses)?.id ?? null
}

export function idadesDoAFaturar(itens: readonly ItemAFaturar[], hoje: Dia) {
  const comIdade = itens.filter(item => faixaDoAFaturar(item, hoje))
  return {
    faixas: faixasDeIdadeDoAFaturar.map(({ id, rotulo }) => {
      const daFaixa = comIdade.filter(item => faixaDoAFaturar(item, hoje) === id)
      return { id, rotulo, quantidade: daFaixa.length, brutoCentavos: somaDoCampo(daFaixa, 'brutoCentavos') }
    }),
    semData: itens.length - comIdade.length,
    maisAntiga: comIdade.map(({ competencia }) => competencia).sort()[0] ?? '',
  }
}
