import { z } from 'zod'
import { formatarCnpj } from '@/data/texto/documento'
import { temPapel } from '@/sessao/permissoes/ator'
import { cuidaDoEsocial } from '../../direitos'
import { naMesa } from '../../eventos/servidor/mesa'
import { acaoDoEsocial, idDeRegistro } from '../acao'
import { abrirCertificado } from './abrirCertificado'
import { guardarCertificado, resumoDoCertificado } from './certificado'

/** Um A1 com a cadeia inteira fica em torno de 10 kB. */
const MAIOR_ARQUIVO_EM_BASE64 = 140_000

export default acaoDoEsocial({
  entrada: z.object({
    empresaId: idDeRegistro,
    pfxBase64: z.string().min(1).max(MAIOR_ARQUIVO_EM_BASE64),
    senha: z.string().max(200),
  }),
  quem: ator => temPapel(ator, 'Admin') && cuidaDoEsocial(ator),
  executar: ({ empresaId, pfxBase64, senha }, contexto) =>
    naMesa(contexto, async mesa => {
      const certificado = abrirCertificado(Buffer.from(pfxBase64, 'base64'), senha, await mesa.empresa(empresaId))
      await guardarCertificado(contexto, mesa.orgId, empresaId, certificado, mesa.t)
      mesa.anotar('certificado', empresaId, `Certificado do CNPJ ${formatarCnpj(certificado.cnpj)} guardado`)
      return { certificado: resumoDoCertificado(certificado) }
    }),
})
