/*
 * Carries a provider's new name to the copies kept elsewhere: first the face records tied to the
 * id, through passarONome, then the events dated today or later that have not closed. The name is
 * read again from the record, so a run that starts late spreads the current one, and stops if
 * there is none.
 */
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { Prestador } from '@/cadastro/prestador'
import { passarONome } from '@/cadastro/servidor/passarONome'
import { hoje } from '@/data/calendario/fuso'
import { mudarReservas } from '../../escalar/lugarNaEquipe'
import { estaEncerrado } from '../../porta/noitesDaPorta'

/** A porta chama cada um em voz alta, e mostra a equipe da noite: pelo nome de hoje. As noites que já acabaram ficam com o de então. */
export default gatilho<Prestador>({
  colecao: 'prestadores',
  // Creation has no antes and deletion no depois, so neither fires; a name that was emptied is not
  // spread either.
  quando: ({ antes, depois }) => !!antes && !!depois?.nome && antes.nome !== depois.nome,
  async executar({ ambiente, id }, meios) {
    const banco = meios.banco.semGatilhos()
    const raiz = `orgs/${ambiente}` as const
    const nome = (await banco.ler(`${raiz}/prestadores/${id}`))?.nome
    if (!nome) return
    await passarONome(banco, `${raiz}/biometria_eventos`, { nome }, ['funcionarioId', '==', id])
    const comONome = <P extends { prestadorId: string; nome: string }>(lista: readonly P[]): P[] =>
      lista.map(um => (um.prestadorId === id ? { ...um, nome } : um))
    // Whole lists are written back, so reading and writing share one transaction: a team changed
    // in between would otherwise be overwritten with the old list.
    await banco.transacao(async t => {
      const noites = await t.buscar(`${raiz}/eventos`, { filtros: [['data', '>=', hoje()]] })
      for (const { id: noite, ...evento } of noites) {
        const { escalados = [], disponiveis = [], vagas = [] } = evento
        // Gathers the three places where the person can appear, so an event without them is not
        // rewritten. Places with no reservation add nothing.
        const nela = [...escalados, ...disponiveis, ...vagas.flatMap(v => v.reservadaPara ?? [])]
        if (!estaEncerrado(evento) && nela.some(({ prestadorId }) => prestadorId === id))
          t.atualizar(`${raiz}/eventos/${noite}`, {
            escalados: comONome(escalados),
            disponiveis: comONome(disponiveis),
            vagas: mudarReservas(vagas, comONome),
          })
      }
    })
  },
})
