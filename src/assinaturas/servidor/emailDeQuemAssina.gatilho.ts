import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { PerfilDeUsuario } from '@/sessao/tipos'
import { podeAssinarPelaEmpresa } from '../ajustes/setores'
import { contatosRepetidos, emailNormalizado } from '../envelope/contatos'
import { faltaResponder } from '../envelope/situacao'
import type { Envelope } from '../tipos'
import { chavesDeBusca, naMesa } from './naMesa'

/** O código de quem assina pela empresa vai ao e-mail com que ele entra: no de antes, centenas de documentos ficariam por assinar. */
export default gatilho<PerfilDeUsuario>({
  colecao: 'usuarios',
  quando: ({ antes, depois }) =>
    !!antes && !!depois && emailNormalizado(antes.email) !== emailNormalizado(depois.email),
  async executar({ ambiente, id }, { banco }) {
    const conta = await banco.ler<PerfilDeUsuario>(`orgs/${ambiente}/usuarios/${id}`)
    if (!podeAssinarPelaEmpresa(conta)) return
    const email = emailNormalizado(conta!.email)
    const esperam = await banco.buscar<Envelope>(`orgs/${ambiente}/assinaturas`, {
      filtros: [
        ['pessoas', 'array-contains', chavesDeBusca({ usuarioId: id })[0]!],
        ['situacao', '==', 'em_curso'],
      ],
    })
    for (const envelope of esperam)
      await naMesa(banco, ambiente, envelope.id, mesa => {
        const eu = faltaResponder(mesa.envelope).find(({ usuarioId }) => usuarioId === id)
        if (!eu) return
        const depois = mesa.envelope.signatarios!.map(quem => (quem.id === eu.id ? { ...quem, email } : quem))
        // Com o contato de outra pessoa do documento, uma assinaria pelas duas.
        if (!contatosRepetidos(depois).length) mesa.envelope.signatarios = depois
      })
  },
})
