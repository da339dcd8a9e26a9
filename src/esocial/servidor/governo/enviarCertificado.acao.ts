import { temPapel } from '@/sessao/permissoes/ator'
import { cuidaDoEsocial } from '../../direitos'
import { acaoDoEsocial } from '../acao'
import { envioDoCertificado, receberCertificado } from './receberCertificado'

export default acaoDoEsocial({
  entrada: envioDoCertificado,
  quem: ator => temPapel(ator, 'Admin') && cuidaDoEsocial(ator),
  executar: async (envio, contexto) => ({ certificado: await receberCertificado(envio, contexto) }),
})
