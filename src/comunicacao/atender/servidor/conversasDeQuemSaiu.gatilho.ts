import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { papeisDaEquipe } from '@/sessao/permissoes/papeis'
import { papelDoPerfil, usuarioAtivo } from '@/sessao/permissoes/perfil'
import type { PerfilDeUsuario } from '@/sessao/tipos'
import { etiquetaDaPessoa } from '../../conversas/visibilidade'
import { devolverAFila } from './devolverAFila'

const ehDaEquipe = (perfil: PerfilDeUsuario | null): boolean =>
  papeisDaEquipe.some(papel => papel === papelDoPerfil(perfil))

/** Perdeu o acesso, ou continua no sistema num papel que não atende: as conversas dela ficariam sem resposta. */
const deixouDeAtender = (antes: PerfilDeUsuario | null, depois: PerfilDeUsuario | null): boolean =>
  (usuarioAtivo(antes) && !usuarioAtivo(depois)) || (ehDaEquipe(antes) && !ehDaEquipe(depois))

export default gatilho<PerfilDeUsuario>({
  colecao: 'usuarios',
  quando: ({ antes, depois }) => deixouDeAtender(antes, depois),
  async executar({ ambiente, id, antes }, meios) {
    // O acesso pode já ter voltado.
    const agora = await meios.banco.ler<PerfilDeUsuario>(`orgs/${ambiente}/usuarios/${id}`)
    if (deixouDeAtender(antes, agora)) await devolverAFila(meios, ambiente, etiquetaDaPessoa(id), id)
  },
})
