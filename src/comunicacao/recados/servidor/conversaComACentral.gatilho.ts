/*
 * Rebuilds the summary of one conversation when a message in it changes. A single transaction
 * reads the stored summary, the newest message, the person's profile and both unread counts, then
 * writes the summary, deletes it or leaves it alone.
 */
import { isDeepStrictEqual } from 'node:util'
import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import type { Transacao } from '@nuvem/servidor/banco'
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { PerfilDeUsuario } from '@/sessao/tipos'
import { MAXIMO_POR_LER, outroLado, resumirConversa } from '../resumirConversa'
import type { LadoDoRecado, MensagemDeCampo } from '../tipos'

/** O resumo refaz-se do que está guardado: repetido, ou fora da vez, dá o mesmo. */
export default gatilho<MensagemDeCampo>({
  colecao: 'mensagens',
  async executar({ ambiente, antes, depois }, { banco }) {
    const uid = (depois ?? antes)?.threadUid
    if (!uid) return
    const mensagens = caminhoDaColecao(ambiente, 'mensagens')
    const caminho = `orgs/${ambiente}/mensagens_conversas/${uid}` as const

    // What a side has not read is what the other side wrote: for 'central' it counts messages of
    // origin 'campo'. The limit caps the count, so 250 unread give 100.
    const porLer = async (t: Transacao, lado: LadoDoRecado) => {
      const doOutro = await t.buscar(mensagens, {
        filtros: [
          ['threadUid', '==', uid],
          ['origem', '==', outroLado(lado)],
          ['lidaEm', '==', null],
        ],
        limite: MAXIMO_POR_LER,
      })
      return doOutro.length
    }
    await banco.transacao(async t => {
      const guardado = await t.ler(caminho)
      const [ultima] = await t.buscar<MensagemDeCampo>(mensagens, {
        filtros: [['threadUid', '==', uid]],
        ordem: [['em', 'desc']],
        limite: 1,
      })
      if (!ultima) {
        if (guardado) t.apagar(caminho)
        return
      }
      const perfil = await t.ler<PerfilDeUsuario>(`${caminhoDaColecao(ambiente, 'usuarios')}/${uid}`)
      // With `||`, an empty name also falls through to the next source.
      const nome = perfil?.nome || guardado?.nome || ultima.deNome
      const contagem = { central: await porLer(t, 'central'), campo: await porLer(t, 'campo') }
      const { id, ...resumo } = resumirConversa(nome, ultima, contagem)
      // The comparison includes `id`, but the write leaves it out; an equal summary causes no
      // write.
      if (!isDeepStrictEqual({ id, ...resumo }, guardado)) t.gravar(caminho, resumo)
    })
  },
})
