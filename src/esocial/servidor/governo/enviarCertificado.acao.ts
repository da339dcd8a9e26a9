/*
 * Exposes the sending of a certificate as an eSocial action, for actors who pass both permission
 * checks, and returns what receberCertificado yields.
 */
import { cuidaDoEsocial } from '@/cadastro/esocial/direitos'
import { acaoDoEsocial } from '@/cadastro/esocial/servidor/acao'
import { temPapel } from '@/sessao/permissoes/ator'
import { envioDoCertificado, receberCertificado } from './receberCertificado'

export default acaoDoEsocial({
  entrada: envioDoCertificado,
  quem: ator => temPapel(ator, 'Admin') && cuidaDoEsocial(ator),
  executar: async (envio, contexto) => ({ certificado: await receberCertificado(envio, contexto) }),
})
