import type { Empresa } from '@/cadastro/tipos'
import { type Dia, ehMes, type Mes } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { passaNaEmpresa } from '@/data/empresa/escopo'
import { faturaEmitidaOuPaga } from '@/data/empresa/faturas'
import { somaDe } from '@/data/empresa/somaDe'
import { type Despesa, mesDaFolha, ORIGEM_DA_PONTE } from '@/data/lancamentos/despesa'
import type { ComPassado } from '@/data/passado/passado'
import { competenciaDaFatura } from '@/faturamento/fatura/faturaNoTempo'
import type { Fatura } from '@/faturamento/tipos'
import { CATEGORIAS_DA_FOLHA } from '@/folha/contas/categoriasDaFolha'
import { type DiariaEnviada, saoSoDiarias } from '@/folha/contas/diariasEnviadas'
import { temFolhaNoMes } from '@/folha/fechamento/folhaDoGrupo'
import { mesDaData } from '../plano/classificacao'
import { podeSerFolhaFeitaAMao } from './despesaDaFolha'

const ehFolhaLancadaAMao = (despesa: Despesa) =>
  podeSerFolhaFeitaAMao(despesa) && CATEGORIAS_DA_FOLHA.has(despesa.categoriaId ?? '')

export function mesesComFolhaLancada(despesas: readonly Despesa[], diarias: readonly DiariaEnviada[] = []): Set<Mes> {
  const porMes = agruparPor(despesas.filter(ehFolhaLancadaAMao), ({ dataCompetencia }) => mesDaData(dataCompetencia))
  const ehFolha = ([mes, contas]: [Mes, Despesa[]]) =>
    mes &&
    !saoSoDiarias(
      somaDe(contas, ({ valorCentavos }) => valorCentavos),
      mes,
      diarias,
    )
  return new Set([...porMes].filter(ehFolha).map(([mes]) => mes))
}

type EmpresaDaFolha = Pick<Empresa, 'id' | 'ativo'> & ComPassado

interface Pedido<E extends EmpresaDaFolha = EmpresaDaFolha> {
  /** Também as que já fecharam: a última folha delas ainda se lança. */
  empresas: readonly E[]
  despesas: readonly Despesa[]
  meses: readonly Mes[]
  hoje: Dia
  empresaId?: string | null
  /** As desta empresa: num mês faturado, a margem sem salários engana também antes da primeira folha. */
  faturas?: readonly Fatura[]
  diarias?: readonly DiariaEnviada[]
}

/** Antes da primeira folha lançada só falta a dos meses faturados: nos outros, a empresa ainda não usava o sistema. */
export function mesesSemFolha(pedido: Pedido): Mes[] {
  const { empresas, despesas, meses, hoje, empresaId, faturas = [], diarias = [] } = pedido
  const daEmpresa = despesas.filter(despesa => passaNaEmpresa(despesa.empresaId, empresaId))
  const daPonte = daEmpresa.filter(({ origem, status }) => origem === ORIGEM_DA_PONTE && status !== 'Cancelada')
  const diariasDela = diarias.filter(({ empresaDaPessoa }) => passaNaEmpresa(empresaDaPessoa, empresaId))
  const comFolha = new Set([...mesesComFolhaLancada(daEmpresa, diariasDela), ...daPonte.map(mesDaFolha)])
  const [primeiro] = [...comFolha].sort()
  const faturados = new Set(faturas.filter(faturaEmitidaOuPaga).map(competenciaDaFatura))
  const quais = empresas.filter(({ id }) => !empresaId || id === empresaId)
  const alguemADeve = (mes: Mes) => !quais.length || quais.some(empresa => temFolhaNoMes(empresa, mes))
  const conta = (mes: Mes) => alguemADeve(mes) && (faturados.has(mes) || (!!primeiro && mes >= primeiro))
  return [...new Set(meses)]
    .filter(mes => ehMes(mes) && conta(mes) && mes <= hoje.slice(0, 7) && !comFolha.has(mes))
    .sort()
}

const temFolha = (despesa: Despesa) =>
  ehFolhaLancadaAMao(despesa) || (despesa.origem === ORIGEM_DA_PONTE && despesa.status !== 'Cancelada')

/** Num grupo, a folha de uma empresa não faz as vezes da de outra. Diz só as que já lançaram alguma, e não os meses em que falta a de todas. */
export function empresasSemFolha<E extends EmpresaDaFolha>({
  empresaId,
  ...pedido
}: Omit<Pedido<E>, 'faturas'>): { empresa: E; meses: Mes[] }[] {
  const { empresas } = pedido
  if (empresaId || empresas.length < 2) return []
  const despesas = pedido.despesas.filter(temFolha)
  // Quase sempre não falta a de nenhuma: só às outras se procura a folha entre as contas sem empresa, que são de qualquer uma.
  const semASua = empresas.flatMap(empresa => {
    const sua = { ...pedido, empresaId: empresa.id }
    const meses = mesesSemFolha({ ...sua, despesas: despesas.filter(um => um.empresaId === empresa.id) })
    return meses.length ? { empresa, sua, meses } : []
  })
  if (!semASua.length) return []
  const deTodas = new Set(mesesSemFolha({ ...pedido, despesas }))
  return semASua.flatMap(({ empresa, sua, meses }) => {
    const semNenhuma = new Set(mesesSemFolha({ ...sua, despesas }))
    const faltam = meses.filter(mes => semNenhuma.has(mes) && !deTodas.has(mes))
    return faltam.length ? { empresa, meses: faltam } : []
  })
}
