import { iguais } from '@nuvem/comum/consulta'
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { levarRegistros } from '../../noite/servidor/levarRegistros'
import { lerPresencas } from '../../noite/servidor/presencasDaNoite'
import type { Evento, LocalDeEvento, RotaDaNoite } from '../../tipos'

/** A casa mudou de nome: as rotas e as noites que ainda não se fecharam passam a dizer o novo; o que se fechou fica como foi. */
export default gatilho<LocalDeEvento>({
  colecao: 'eventos_locais',
  quando: ({ antes, depois }) => !!antes && !!depois && antes.nome !== depois.nome,
  async executar({ ambiente, id }, { banco }) {
    const raiz = `orgs/${ambiente}`
    await banco.transacao(async t => {
      const nome = (await t.ler<LocalDeEvento>(`${raiz}/eventos_locais/${id}`))?.nome
      if (!nome) return
      for (const rota of await t.buscar<RotaDaNoite>(`${raiz}/eventos_rotas`)) {
        const paradas = rota.paradas.map(p => (p.localId === id ? { ...p, localNome: nome } : p))
        if (!iguais(paradas, rota.paradas)) t.atualizar(`${raiz}/eventos_rotas/${rota.id}`, { paradas })
      }
    })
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
        if (!casa || !noite || noite.encerradoEm || noite.localId !== id || noite.localNome === casa.nome) return
        const localNome = casa.nome
        t.atualizar(`${raiz}/eventos/${eventoId}`, { localNome })
        for (const presenca of await lerPresencas(t, ambiente, eventoId))
          t.atualizar(`${raiz}/eventos_presencas/${presenca.id}`, { localNome })
        await levarRegistros(t, ambiente, { ...noite, localNome })
      })
  },
})
