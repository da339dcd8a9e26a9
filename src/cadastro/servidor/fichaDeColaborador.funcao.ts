/*
 * Receives the requests that take a ficha out, bring it back or ask about its history, and passes
 * each to the module that does the work. The input is a union told apart by `acao`, so each case
 * sees just its own fields. Deleting and merging wait in one queue per org; the other actions go
 * straight through.
 */
import { setTimeout } from 'node:timers/promises'
import { ErroDaNuvem, recusa } from '@nuvem/comum/erros'
import { type Contexto, funcao } from '@nuvem/servidor/funcoes/funcao'
import { Vez } from '@nuvem/servidor/vez'
import { z } from 'zod'
import { ehDiaIso } from '@/data/calendario/dias'
import { umId } from '@/data/servidor/umId'
import { temPapel } from '@/sessao/permissoes/ator'
import { podeTirarFichas } from '../saida/direitos'
import { apagarTudo, type RespostaDoApagamento } from './apagarTudo'
import { desligar, type RespostaDaSaida } from './desligar'
import { consultarHistorico, excluirSemHistorico, type RespostaDoHistorico } from './excluirSemHistorico'
import { juntarFichas, type RespostaDaJuncao } from './juntarFichas'
import { desfazerReadmissao, readmitir } from './readmitir'

const orgId = z.string()
const Entrada = z.discriminatedUnion('acao', [
  z.object({ orgId, acao: z.literal('historico'), fichaId: umId }),
  z.object({ orgId, acao: z.literal('excluir'), fichaId: umId }),
  z.object({ orgId, acao: z.literal('juntar'), manterId: umId, sairId: umId }),
  z.object({
    orgId,
    acao: z.literal('readmitir'),
    fichaId: umId,
    admissao: z.string().refine(ehDiaIso),
    matricula: z.string().trim().min(1).max(40),
    cargo: z.string().trim().max(200).optional(),
    salarioCentavos: z.int().min(0).optional(),
    empresaId: umId.optional(),
  }),
  z.object({ orgId, acao: z.literal('desligar'), fichaId: umId, ultimoDia: z.string().refine(ehDiaIso) }),
  z.object({ orgId, acao: z.literal('desfazerReadmissao'), fichaId: umId }),
  z.object({ orgId, acao: z.literal('apagarTudo'), fichaId: umId, motivo: z.string().trim().min(3).max(200) }),
])

/** Mais do que a vez de um servidor que caiu no meio ainda segura os outros. */
const ESPERA_PELA_VEZ_MS = 40_000

/** Duas junções cruzadas apagariam as duas fichas, e o histórico ficaria sem dono: sai uma de cada vez. */
async function naVez<R>({ ator, banco }: Contexto, tirar: () => Promise<R>): Promise<R> {
  // One turn for the whole org, not one per ficha: two crossed merges name the same pair in
  // opposite order and must still meet here.
  const tomar = () => Vez.tomar(banco, `orgs/${ator.orgId}/vezes_das_fichas/saida`)
  const desiste = Date.now() + ESPERA_PELA_VEZ_MS
  let vez = await tomar()
  // Tries again every 200 ms and gives up after about 40 s, so `tirar` does not start without the
  // turn.
  while (!vez) {
    if (Date.now() > desiste)
      throw recusa('Outra ficha está sendo juntada ou apagada agora. Tente de novo em instantes.')
    await setTimeout(200)
    vez = await tomar()
  }
  // The turn is given back even when `tirar` throws; otherwise the next request would find it
  // still taken.
  try {
    return await tirar()
  } finally {
    await vez.soltar()
  }
}

/** O que a saída de uma ficha precisa de ver ou mudar no ambiente inteiro. */
export default funcao({
  entrada: Entrada,
  quem: podeTirarFichas,
  async executar(
    pedido,
    contexto,
  ): Promise<RespostaDoHistorico | RespostaDaJuncao | RespostaDoApagamento | RespostaDaSaida | { ok: true }> {
    const { ator } = contexto
    // The org in the request is just compared: the work below uses the actor's own.
    if (pedido.orgId !== ator.orgId) throw new ErroDaNuvem('permission-denied', 'Esta ficha é de outro ambiente.')
    switch (pedido.acao) {
      case 'historico':
        return consultarHistorico(contexto, pedido.fichaId)
      case 'excluir':
        return naVez(contexto, () => excluirSemHistorico(contexto, pedido.fichaId))
      case 'juntar':
        if (pedido.manterId === pedido.sairId)
          throw new ErroDaNuvem('invalid-argument', 'Escolha duas fichas diferentes.')
        return naVez(contexto, () => juntarFichas(contexto, pedido.manterId, pedido.sairId))
      case 'desligar':
        return desligar(contexto, pedido.fichaId, pedido.ultimoDia)
      case 'readmitir':
        return readmitir(contexto, pedido)
      case 'desfazerReadmissao':
        return desfazerReadmissao(contexto, pedido.fichaId)
      case 'apagarTudo':
        // `quem` has let in whoever may take fichas out; this action also asks for the Admin role,
        // before joining the queue.
        if (!temPapel(ator, 'Admin'))
          throw new ErroDaNuvem('permission-denied', 'Só um administrador apaga uma ficha com o histórico.')
        return naVez(contexto, () => apagarTudo(contexto, pedido.fichaId, pedido.motivo))
    }
  },
})
