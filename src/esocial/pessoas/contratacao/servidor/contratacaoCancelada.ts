import { NADA_DESLIGADO, tirarDaEscalaEDoRelogio } from '@/afastamentos/rescisao/servidor/escalaERelogio'
import { voltarAoContratoAnterior } from '@/cadastro/servidor/readmitir'
import type { Funcionario } from '@/cadastro/tipos'
import { mudarComData } from '@/data/servidor/mesa'
import type { MesaDoEsocial } from '../../../eventos/servidor/mesa'
import type { EventoEsocial } from '../../../tipos'
import { fichaQueMuda } from '../../desligamento/servidor/voltaAoQuadro'
import { mesaDaSaida } from '../../servidor/daPessoa'

export async function cancelarNaFicha(mesa: MesaDoEsocial, ficha: Funcionario): Promise<void> {
  const saida = mesaDaSaida(mesa, ficha.id)
  // "Nunca esteve no quadro" apagaria também os meses do contrato anterior.
  if (ficha.antesDaReadmissao) return voltarAoContratoAnterior(saida, ficha)
  const desligadosNoCancelamento = await tirarDaEscalaEDoRelogio(saida, NADA_DESLIGADO)
  mudarComData(saida, 'funcionarios', ficha, { contratacaoCancelada: true, desligadosNoCancelamento })
}

/** A admissão excluída à mão, para ser refeita ou para desfazer uma transferência, não cancela nada. */
export async function aoExcluirAAdmissao(
  admissao: EventoEsocial<object>,
  mesa: MesaDoEsocial,
  exclusao: EventoEsocial,
) {
  const ficha = exclusao.cancelaContratacao && (await fichaQueMuda(mesa, admissao))
  if (ficha && !ficha.contratacaoCancelada) await cancelarNaFicha(mesa, ficha)
}
