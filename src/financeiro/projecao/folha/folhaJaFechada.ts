import type { Dia } from '@/data/calendario/dias'
import { type CabecalhoDoAdiantamento, idDoAdiantamento } from '@/folha/adiantamento/adiantamentoGuardado'
import { type CabecalhoDaFolha, folhaFechadaVigente } from '@/folha/folhaFechada'
import type { MesEstimado } from './estimarMeses'

/** Só os cabeçalhos: o caixa precisa dos totais, e não de quanto cada pessoa recebe. */
export interface FechamentosDoDp {
  folhasFechadas: readonly CabecalhoDaFolha[]
  adiantamentos: readonly CabecalhoDoAdiantamento[]
}

export interface FolhaJaFechada {
  folha?: CabecalhoDaFolha
  adiantamento?: { dataPagamento: Dia; totalCentavos: number }
}

/** O total de um fechamento de todas as empresas só é de uma delas quando não há outra. */
export function folhaJaFechada(
  mes: Pick<MesEstimado, 'competencia' | 'empresaId'>,
  { folhasFechadas, adiantamentos }: FechamentosDoDp,
  unicaEmpresa: boolean,
): FolhaJaFechada {
  const folha = folhaFechadaVigente(folhasFechadas, mes.competencia, mes.empresaId)
  return {
    folha: folha && (folha.empresaId || unicaEmpresa) ? folha : undefined,
    adiantamento: adiantamentos.find(({ id, reabertoEm }) => id === idDoAdiantamento(mes) && !reabertoEm),
  }
}
