/*
 * Turns a new exchange at the door into a change of the night's team. Inside one transaction it
 * reads the night and the person's record, asks mudarEquipe for the resulting team, then writes
 * the night with its longer history and passes the exchanged function on to the person's record.
 */
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { mudarEquipe } from '@/eventos/escalar/mudancasNaEquipe'
import { guardarNoite, lerNoite } from '@/eventos/noite/servidor/noiteNaMesa'
import { porFuncaoNaFicha } from '@/eventos/prestadores/servidor/porFuncaoNaFicha'
import type { Prestador } from '@/eventos/tipos'
import type { TrocaNaPorta } from '../../tipos'

/** Quem entrou pela porta no lugar de outro, ou numa vaga aberta, passa a ser da equipe. */
export default gatilho<TrocaNaPorta>({
  colecao: 'eventos_trocas',
  // Creation alone passes: a later edit has an earlier version, and a deletion has no new one.
  quando: ({ antes, depois }) => !antes && !!depois,
  executar: ({ ambiente, id, depois }, { banco }) =>
    banco.transacao(async t => {
      const troca = { ...depois!, id }
      const evento = await lerNoite(t, ambiente, troca.eventoId)
      if (!evento) return
      const pessoa = await t.ler<Prestador>(`orgs/${ambiente}/prestadores/${troca.prestadorId}`)
      const { nome, autorizadorId } = troca.autorizacao
      const feita = mudarEquipe(
        evento,
        { acao: 'substituir', troca },
        { autor: { por: nome, porId: autorizadorId, onde: 'aplicativo' }, agora: troca.em, pessoa },
      )
      // Getting the same object back means that nothing changed, so neither the history nor the
      // person's record is written.
      if (!feita.ok || feita.evento === evento) return
      const campoHistorico = [...(evento.campoHistorico ?? []), ...feita.entradas]
      guardarNoite(t, ambiente, { ...feita.evento, campoHistorico })
      porFuncaoNaFicha(t, ambiente, pessoa, troca.funcao)
    }),
})
