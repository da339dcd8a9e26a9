import type { Mes } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { somaDe } from '@/data/empresa/somaDe'
import type { Despesa } from '@/data/lancamentos/despesa'
import type { LinhaDoExtrato, LoteDaConciliacao } from '@/financeiro/conciliacao/casar/tipos'
import { montarDre } from '@/financeiro/demonstrativos/resumos/montarDre'
import type { Vida } from '../paraTestes'
import { DAS_DUAS } from './mundo'
import type { Deve, Verdade } from './verdade'

/* O que o sistema ficou a dizer de cada linha do banco, e de cada mês, contra o que de fato foi. */

type Despesas = ReadonlyMap<string, Despesa>

/** O estado da linha: a que um extrato seguinte traz outra vez só diz que já estava feita. */
export async function lerEstados({ ler }: Vida['casa']): Promise<ReadonlyMap<string, LinhaDoExtrato>> {
  const estados = new Map<string, LinhaDoExtrato>()
  const quantoDiz = (linha: LinhaDoExtrato | undefined) =>
    linha ? (!linha.feito ? 0 : linha.feito.acao === 'anterior' ? 1 : 2) : -1
  for (const { linhas } of await ler<LoteDaConciliacao>('conciliacoes_lotes'))
    for (const linha of linhas)
      if (quantoDiz(linha) > quantoDiz(estados.get(linha.fitid))) estados.set(linha.fitid, linha)
  return estados
}

/** Duas contas iguais do mesmo fornecedor são a mesma dívida. */
const ehIgual = (um: Despesa | undefined, outro: Despesa | undefined): boolean =>
  !!um &&
  !!outro &&
  (['fornecedorId', 'valorCentavos', 'categoriaId', 'empresaId'] as const).every(campo => um[campo] === outro[campo])

function oErroDoCriado(deve: Deve, criada: Despesa | undefined): string | null {
  if (deve.acao === 'provisao')
    return criada?.categoriaId === 'cus-provisoes' && criada.usoDaProvisao ? null : 'não saiu da provisão'
  if (deve.acao !== 'criar') return 'virou uma despesa ou uma venda nova'
  if (criada?.categoriaId !== deve.categoriaId) return `ficou em ${criada?.categoriaId}`
  return deve.postoId && criada.postoId !== deve.postoId ? 'ficou sem o posto' : null
}

/** O que há de errado no que se fez à linha; nulo, se nada há. */
export function oErro(deve: Deve, { estado, feito }: LinhaDoExtrato, despesas: Despesas): string | null {
  const { acao, titulos = [], transferencia } = feito ?? {}
  const ids = titulos.map(({ id }) => id)
  const [primeira] = ids.map(id => despesas.get(id))
  if (acao === 'despesa-criada' || acao === 'recebimento-criado' || primeira?.criadoPelaLinha)
    return oErroDoCriado(deve, primeira)
  if (acao === 'transferencia')
    return deve.acao === 'transferencia' && transferencia?.outraContaId === deve.outraContaId
      ? null
      : 'virou uma transferência'
  if (estado === 'ignorada') return ['volta', 'transferencia'].includes(deve.acao) ? null : 'foi ignorada'
  const ehDela = (id: string) => {
    const conta = despesas.get(id)
    if (deve.acao === 'folha')
      return conta?.origem === 'folha' && conta.competenciaFolha === deve.mes && conta.empresaId === deve.empresaId
    return 'ids' in deve && (deve.ids.includes(id) || ehIgual(conta, despesas.get(deve.ids[0]!)))
  }
  const alheia = ids.find(id => !ehDela(id))
  return !ids.length ? 'ficou feita sem título' : alheia ? `baixou "${despesas.get(alheia)?.descricao}"` : null
}

/** Duas diárias de uma pessoa, pagas no mesmo dia, são linhas iguais: uma pode ter levado o posto da outra. */
export function oQueDevem({ linhas }: Verdade, estados: ReadonlyMap<string, LinhaDoExtrato>, despesas: Despesas) {
  const devem = new Map<string, Deve>()
  const grupos = agruparPor(linhas, um => [um.contaId, um.data, um.valorCentavos, um.memo].join())
  for (const iguais of grupos.values()) {
    const porDar = iguais.map(({ deve }) => deve)
    for (const { fitid } of iguais) {
      const linha = estados.get(fitid)
      const servem = porDar.findIndex(deve => linha && !oErro(deve, linha, despesas))
      devem.set(fitid, porDar.splice(Math.max(0, servem), 1)[0]!)
    }
  }
  return devem
}

/** Quanto o resultado de um mês mostra a mais de custo, em centavos, e quanto ele foi. */
export async function custoAMais({ ler }: Vida['casa'], { custos }: Verdade, mes: Mes) {
  const despesas = await ler<Despesa>('despesas')
  const mostra = somaDe(DAS_DUAS, empresaId => {
    const dre = montarDre({ faturas: [], despesas, de: mes, ate: mes, empresaId })
    return somaDe([...dre.custosPorCategoria, ...dre.despesasPorCategoria], um => um.valorCentavos)
  })
  const foi = somaDe(custos, um => (um.mes === mes ? um.centavos : 0))
  return { aMais: mostra - foi, foi }
}
