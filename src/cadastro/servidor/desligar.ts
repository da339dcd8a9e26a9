import { podeEscrever } from '@nuvem/comum/acesso'
import { ErroDaNuvem, recusarSe } from '@nuvem/comum/erros'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import { concluirSaida } from '@/afastamentos/rescisao/servidor/escalaERelogio'
import type { Dia } from '@/data/calendario/dias'
import { abrirMesa, mudarComData } from '@/data/servidor/mesa'
import { COLECAO_RESCISOES, type Rescisao } from '@/folha/rescisao/rescisaoConfirmada'
import { acesso } from '../acesso'
import { erroDoUltimoDia, jaDesligada, saidaJaConfirmada } from '../saida/ultimoDia'
import { SITUACAO_DESLIGADO } from '../situacaoDaPessoa'
import type { Funcionario } from '../tipos'
import { caminhoDaFicha } from './fichas'

export interface RespostaDaSaida {
  ok: true
  /** Quantas lotações e quantos rostos se desativaram. */
  escalas: number
  rostos: number
  /** Falta-lhe acabar o turno de hoje: até lá fica no posto e no relógio. */
  segueNoPosto: boolean
}

/** A saída de quem se desliga pela ficha, sem acerto de contas. Repetida, acha só o que ainda estiver ativo. */
export const desligar = ({ ator, banco }: Contexto, fichaId: string, ultimoDia: Dia): Promise<RespostaDaSaida> =>
  banco.transacao(async t => {
    const ficha = await t.ler<Funcionario>(caminhoDaFicha(ator.orgId, fichaId))
    if (!ficha) throw new ErroDaNuvem('not-found', 'Esta ficha já não existe.')
    const campos = { status: SITUACAO_DESLIGADO, desligamentoEm: ultimoDia }
    const { id, ...antes } = ficha
    recusarSe(ultimoDia !== ficha.desligamentoEm && (saidaJaConfirmada(ficha) || jaDesligada(ficha)))
    recusarSe(erroDoUltimoDia(ficha, ultimoDia))
    if (!podeEscrever(acesso.funcionarios, ator, { id, antes: { ...antes }, depois: { ...antes, ...campos } }))
      throw new ErroDaNuvem('permission-denied', 'O seu acesso não deixa desligar esta pessoa.')

    const mesa = { ...abrirMesa(t, ator), funcionarioId: id }
    // O acerto confirmado guarda o que a saída desliga: desfeito, é por ele que o posto e o rosto voltam.
    const rescisao = ficha.rescisaoId
      ? await t.ler<Rescisao>(`${mesa.raiz}/${COLECAO_RESCISOES}/${ficha.rescisaoId}`)
      : null
    const { aConcluir, desligados } = await concluirSaida(mesa, ultimoDia, rescisao?.desligados)
    if (rescisao?.aConcluir && !aConcluir) mudarComData(mesa, COLECAO_RESCISOES, rescisao, { aConcluir, desligados })
    mudarComData(mesa, 'funcionarios', ficha, campos)
    return {
      ok: true,
      escalas: desligados.escalas.length,
      rostos: desligados.biometria.length,
      segueNoPosto: aConcluir,
    }
  })
