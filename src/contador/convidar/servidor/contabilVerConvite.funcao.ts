import { funcaoPublica } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { abrirConvite, contaDoConvidado } from './convites'

export default funcaoPublica({
  entrada: z.object({ token: z.string().max(200) }),
  async executar({ token }, contexto) {
    const { convite, ambiente } = await abrirConvite(contexto, token)
    const jaTemConta = (await contaDoConvidado(contexto, convite.email)) !== null
    return { orgNome: ambiente.nome || ambiente.id, email: convite.email, perfil: convite.perfil, jaTemConta }
  },
})
