/*
 * Carries a venue's new name to the places that keep a copy of it. Routes and tablets change
 * together in one transaction; each open night then gets its own, together with its attendances
 * and records.
 */
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { levarRegistros } from '../../noite/servidor/levarRegistros'
import { lerPresencas } from '../../noite/servidor/presencasDaNoite'
import type { Evento, LocalDeEvento, ParadaDaRota, RotaDaNoite } from '../../tipos'

/** A casa mudou de nome: os tablets, as rotas e as noites por fechar passam a dizer o novo; o que se fechou fica como foi. */
export default gatilho<LocalDeEvento>({
  colecao: 'eventos_locais',
  // Creation and deletion are left out, as is any edit that keeps the name.
  quando: ({ antes, depois }) => !!antes && !!depois && antes.nome !== depois.nome,
  async executar({ ambiente, id }, { banco }) {
    const raiz = `orgs/${ambiente}`
    await banco.transacao(async t => {
      // Reads the name as it is now instead of using the one from the event, so a late run does
      // not bring back an older name.
      const nome = (await t.ler<LocalDeEvento>(`${raiz}/eventos_locais/${id}`))?.nome
      if (!nome) return
      const eraOutro = (parada: ParadaDaRota) => parada.localId === id && parada.localNome !== nome
      for (const { id: rotaId, paradas } of await t.buscar<RotaDaNoite>(`${raiz}/eventos_rotas`))
        if (paradas?.some(eraOutro))
          t.atualizar(`${raiz}/eventos_rotas/${rotaId}`, {
            paradas: paradas.map(parada => (eraOutro(parada) ? { ...parada, localNome: nome } : parada)),
          })
      const tablets = await t.buscar(`${raiz}/dispositivos`, { filtros: [['eventoLocalId', '==', id]] })
      for (const tablet of tablets) t.atualizar(`${raiz}/dispositivos/${tablet.id}`, { eventoLocalNome: nome })
    })
    // This search only lists candidates, since it runs outside the transactions that write.
    const abertas = await banco.buscar<Evento>(`${raiz}/eventos`, {
      filtros: [
        ['localId', '==', id],
        ['encerradoEm', '==', null],
      ],
    })
    for (const { id: eventoId } of abertas)
      await banco.transacao(async t => {
        const casa = await t.ler<LocalDeEvento>(`${raiz}/eventos_locais/${id}`)
        const noite = await t.ler<Evento>(`${raiz}/eventos/${eventoId}`)
        // Checked again because the night may have been closed, moved or already updated since the
        // search.
        if (!casa || !noite || noite.encerradoEm || noite.localId !== id || noite.localNome === casa.nome) return
        const localNome = casa.nome
        t.atualizar(`${raiz}/eventos/${eventoId}`, { localNome })
        for (const presenca of await lerPresencas(t, ambiente, eventoId))
          t.atualizar(`${raiz}/eventos_presencas/${presenca.id}`, { localNome })
        // `noite` was read with the old name, so the new one is laid over it.
        await levarRegistros(t, ambiente, { ...noite, localNome })
      })
  },
})
