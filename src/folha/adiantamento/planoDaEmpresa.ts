import { situacaoPelosRegistros } from '@/afastamentos/ausencias/situacaoDoDia'
import type { Ferias } from '@/afastamentos/tipos'
import { leitorDaEmpresa } from '@/cadastro/empresas/leitorDaEmpresa'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import { estaAtivaEm, SITUACAO_AFASTADO } from '@/cadastro/situacaoDaPessoa'
import type { Empresa, Funcionario } from '@/cadastro/tipos'
import { ehEmpregado } from '@/cadastro/vinculo'
import { type Dia, type Mes, ultimoDiaDoMes } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { somaDe } from '@/data/empresa/somaDe'
import type { EscalaZerada } from '@/escalas/tipos'
import type { QuemMudaria } from '../fechamento/escolhaDaReaberta'
import { FONTE_DO_VALE } from '../rescisao/mesDaSaida'
import type { Rescisao } from '../rescisao/rescisaoConfirmada'
import { adiantamentoReabertoDepoisDePago, adiantamentosPagos } from './adiantamentosPagos'
import { CORTE_DE_ADMISSAO_PADRAO, planoDoAdiantamento, porNome } from './planoDoAdiantamento'
import type { AdiantamentoFechado, PlanoDoAdiantamento } from './tipos'

export interface RegistrosDoAdiantamento {
  empresas: readonly Empresa[]
  funcionarios: readonly Funcionario[]
  ferias: readonly Ferias[]
  config: Pick<ParametrosDoDp, 'adiantamento'> | null
  /** Os do mês, de todas as empresas: quem mudou de uma para outra só recebe uma vez. */
  adiantamentos: readonly AdiantamentoFechado[]
  /** Os afastamentos que apanham o mês; sem eles, vale a situação que a ficha hoje diz. */
  zeradas?: readonly EscalaZerada[]
  /** As de quem saiu no mês. */
  rescisoes: readonly Rescisao[]
}

/** O termo confirmado descontou o adiantamento: o reaberto ainda é dessa pessoa. */
const descontou = ({ origem }: Rescisao): boolean =>
  !!origem.calculo.descontos?.some(({ fonte }) => fonte === FONTE_DO_VALE)

/** De um reaberto depois do dia do pagamento, quem já tinha o dinheiro. */
const quemTinhaRecebido = (registro: AdiantamentoFechado): string[] =>
  adiantamentoReabertoDepoisDePago(registro) ? registro.linhas.map(({ funcionarioId }) => funcionarioId) : []

/** A situação que a rotina põe na ficha é a de hoje, e o adiantamento pode fechar-se antes ou depois do dia em que se paga. */
function leitorDosAfastados(zeradas: RegistrosDoAdiantamento['zeradas'], dia: Dia) {
  if (!zeradas) return undefined
  const deCada = agruparPor(zeradas, ({ funcionarioId }) => funcionarioId)
  return ({ id, status, situacaoAutomatica }: Funcionario): boolean =>
    (status === SITUACAO_AFASTADO && situacaoAutomatica !== SITUACAO_AFASTADO) ||
    situacaoPelosRegistros([], deCada.get(id) ?? [], dia) === SITUACAO_AFASTADO
}

/** Quem saiu antes do mês, ou só entra depois dele, nem aparece entre os que ficam de fora. */
const temVinculoNoMes = (pessoa: Funcionario, competencia: Mes) =>
  (pessoa.admissao ?? '') <= ultimoDiaDoMes(competencia) && estaAtivaEm(pessoa, `${competencia}-01`)

interface PedidoDaEmpresa {
  competencia: Mes
  empresaId: string
  dataPagamento: Dia
  /** Num adiantamento reaberto, só estes se recalculam, e os outros ficam como estavam nele. Sem isto, todos. */
  escolhidos?: readonly string[] | null
}

/** O plano a partir do que está gravado: a tela e o servidor fazem esta mesma conta. */
export function planoDaEmpresa(
  { competencia, empresaId, dataPagamento, escolhidos }: PedidoDaEmpresa,
  { empresas, funcionarios, ferias, config, adiantamentos, zeradas, rescisoes }: RegistrosDoAdiantamento,
): PlanoDoAdiantamento {
  const empresaDe = leitorDaEmpresa(empresas)
  const deFerias = new Set(
    ferias
      .filter(({ status, inicio, fim }) => status !== 'Cancelada' && inicio <= dataPagamento && dataPagamento <= fim)
      .map(({ funcionarioId }) => funcionarioId),
  )
  const daqui = new Set(funcionarios.flatMap(pessoa => (empresaDe(pessoa) === empresaId ? pessoa.id : [])))
  const outros = adiantamentos.filter(registro => registro.empresaId !== empresaId)
  const dasOutras = adiantamentosPagos(outros, competencia)
  const receberamDasOutras = new Set(outros.flatMap(quemTinhaRecebido))
  const reaberto = adiantamentos.find(
    registro => registro.empresaId === empresaId && registro.competencia === competencia,
  )
  const termos = new Map(
    rescisoes.flatMap(termo =>
      termo.situacao === 'confirmada' && termo.dtDeslig.startsWith(competencia) ? [[termo.funcionarioId, termo]] : [],
    ),
  )
  const noTermo = (id: string) => {
    const termo = termos.get(id)
    return termo && descontou(termo) ? reaberto?.linhas.find(linha => linha.funcionarioId === id) : undefined
  }
  // O que já saiu para quem depois se transferiu é desta empresa: a outra não o paga, e a folha de lá desconta-o.
  const levaram = new Set(reaberto && quemTinhaRecebido(reaberto).filter(id => !daqui.has(id)))
  const recalcula = (id: string) => !reaberto || ((!escolhidos || escolhidos.includes(id)) && !levaram.has(id))
  const plano = planoDoAdiantamento({
    competencia,
    dataPagamento,
    regra: { corteAdmissao: config?.adiantamento?.corteAdmissao ?? CORTE_DE_ADMISSAO_PADRAO },
    pessoas: funcionarios.filter(
      pessoa =>
        recalcula(pessoa.id) && daqui.has(pessoa.id) && ehEmpregado(pessoa) && temVinculoNoMes(pessoa, competencia),
    ),
    feriasNaData: id => deFerias.has(id),
    afastadaNaData: leitorDosAfastados(zeradas, dataPagamento),
    jaRecebeu: id => dasOutras.has(id) || receberamDasOutras.has(id),
    noTermo,
  })
  if (!reaberto || plano.erro) return plano
  // A quem saiu sem que o termo o descontasse, ou já o teve de outra empresa, este não se paga.
  const fica = ({ funcionarioId: id }: { funcionarioId: string }) =>
    !recalcula(id) && !dasOutras.has(id) && (!termos.has(id) || !!noTermo(id))
  const linhas = [...plano.linhas, ...reaberto.linhas.filter(fica)].sort(porNome)
  const fora = [...plano.fora, ...reaberto.fora.filter(({ funcionarioId }) => !recalcula(funcionarioId))].sort(porNome)
  return { ...plano, linhas, fora, totalCentavos: somaDe(linhas, ({ centavos }) => centavos) }
}

/** De um reaberto, a quem o plano de hoje pagaria outra coisa. */
export function quemMudariaNoAdiantamento(pedido: PedidoDaEmpresa, registros: RegistrosDoAdiantamento): QuemMudaria[] {
  const [antes, agora] = [[], null].map(
    escolhidos =>
      new Map(planoDaEmpresa({ ...pedido, escolhidos }, registros).linhas.map(linha => [linha.funcionarioId, linha])),
  )
  return [...new Map([...agora!, ...antes!])].flatMap(([id, { funcionarioNome: nome }]) => {
    const [pagoCentavos, deHojeCentavos] = [antes!.get(id)?.centavos ?? 0, agora!.get(id)?.centavos ?? 0]
    return pagoCentavos === deHojeCentavos ? [] : { id, nome, pagoCentavos, deHojeCentavos }
  })
}
