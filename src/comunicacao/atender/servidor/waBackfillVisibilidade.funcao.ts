/*
 * Puts conversations whose visivelPara is null or empty into the common queue, one batch per call,
 * for an Admin of the environment. The caller repeats the call with the cursor it got back until
 * that cursor comes empty.
 */
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { temPapel } from '@/sessao/permissoes/ator'
import { ETIQUETA_DA_FILA } from '../../conversas/visibilidade'
import type { ConversaWhatsApp } from '../../tipos'
import { exigirAmbiente, umAmbiente } from './doAmbiente'
import { caminhoDaConversa } from './mandarMensagem'

const POR_VEZ = 200

/** Põe na fila de todos as conversas que ainda não dizem quem as vê. */
export default funcao({
  entrada: z.object({ orgId: umAmbiente, cursor: z.string().max(200).default('') }),
  quem: ator => temPapel(ator, 'Admin'),
  async executar({ orgId, cursor }, { ator, banco }): Promise<{ carimbadas: number; cursor: string }> {
    exigirAmbiente(ator, orgId)
    const semDono = await banco.buscar<ConversaWhatsApp>(`orgs/${orgId}/wa_conversas`, {
      filtros: [['visivelPara', 'in', [null, []]]],
      limite: POR_VEZ,
      ...(cursor && { depoisDe: { valores: [], id: cursor } }),
    })
    const lote = banco.lote()
    for (const { id } of semDono) lote.atualizar(caminhoDaConversa(orgId, id), { visivelPara: [ETIQUETA_DA_FILA] })
    await banco.escrever(lote)
    // A full batch of 200 returns its last id; 37 return an empty cursor. With exactly 200 left,
    // one more call finds nothing and ends the round.
    return { carimbadas: semDono.length, cursor: semDono.length === POR_VEZ ? semDono.at(-1)!.id : '' }
  },
})
