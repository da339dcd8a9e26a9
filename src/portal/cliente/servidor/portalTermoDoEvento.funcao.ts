/*
 * Delivers the closing document of one event night to the client that contracted it. Ownership is
 * proved first, outside the transaction; the night, its attendance and the document are then read
 * inside it, and the CPFs are masked on the way out.
 */
import { CAMPO_ID } from '@nuvem/comum/consulta'
import { recusa } from '@nuvem/comum/erros'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { umId } from '@/data/servidor/umId'
import { mascaraCpf } from '@/data/texto/documento'
import { lerNoite } from '@/eventos/noite/servidor/noiteNaMesa'
import { lerPresencas } from '@/eventos/noite/servidor/presencasDaNoite'
import { resumoDoTermo, type TermoDoEvento } from '@/eventos/termo/dadosDoTermo'
import { montarTermo, noiteFechada } from '@/eventos/termo/servidor/termoNaMesa'
import { veValores } from '@/sessao/permissoes/direitos'
import { abre, clienteDoPedido } from './escopo'
import { noitesDoCliente } from './eventosDoCliente'

/** O termo de uma noite, à parte da lista: leva os desenhos das assinaturas. */
export default funcao({
  entrada: z.object({ eventoId: umId, clienteId: umId.optional() }),
  quem: abre('portal-eventos'),
  async executar({ eventoId, clienteId }, contexto): Promise<TermoDoEvento> {
    const { banco, ator } = contexto
    const filtros = await noitesDoCliente(contexto, await clienteDoPedido(contexto, clienteId))
    // Counting with the event id added to the client's own filters proves the night is theirs
    // without loading it. A client with no nights gets 0, and so the same refusal as for someone
    // else's event.
    const suas = filtros
      ? await banco.contar(`orgs/${ator.orgId}/eventos`, { filtros: [[CAMPO_ID, '==', eventoId], ...filtros] })
      : 0
    if (!suas) throw recusa('Este evento não está entre os seus.')
    return banco.transacao(async t => {
      const evento = await lerNoite(t, ator.orgId, eventoId)
      if (!evento || !noiteFechada(evento)) throw recusa('O termo fica pronto quando a noite se encerra.')
      const presencas = await lerPresencas(t, ator.orgId, eventoId)
      const termo = await montarTermo(t, ator.orgId, evento, presencas)
      // Applied to each of the three lists of people. These must come after the spread of termo,
      // or the unmasked lists would overwrite them.
      const semOsCpfs = (pessoas: TermoDoEvento['equipe']) =>
        pessoas.map(pessoa => ({ ...pessoa, cpf: mascaraCpf(pessoa.cpf) }))
      return {
        ...termo,
        equipe: semOsCpfs(termo.equipe),
        chegaramDepois: semOsCpfs(termo.chegaramDepois),
        mudaramDepois: semOsCpfs(termo.mudaramDepois),
        // O cliente lê o que lhe cobram; da equipe, só quem vê os valores dos eventos.
        resumo: ator.role === 'Cliente' || veValores(ator) ? (termo.resumo ?? resumoDoTermo(evento, presencas)) : null,
      }
    })
  },
})
