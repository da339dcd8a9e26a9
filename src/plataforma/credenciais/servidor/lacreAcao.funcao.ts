/*
 * Shows, replaces or deletes the platform's sealing certificate, kept as a single vault entry. An
 * upload is opened first, then compared with the expected CNPJ, and stored only if it matches or
 * the caller has accepted the difference. Each successful action ends by reading the vault again,
 * so the answer shows what is really stored.
 */
import { type Contexto, funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { LACRE_NO_COFRE, nomeNoCertificado } from '@/assinaturas/selar/servidor/lacreDaPlataforma'
import { diasEntre } from '@/data/calendario/dias'
import { diaNoFuso, hoje } from '@/data/calendario/fuso'
import { abrirEnviado } from '@/data/servidor/governo/abrirEnviado'
import type { Certificado } from '@/data/servidor/governo/certificado'
import { formatarCnpj, raizDaInscricao } from '@/data/texto/documento'
import { cuidaDaPlataforma } from '@/sessao/permissoes/ator'
import { operadoraDoServidor } from '../../operadora'
import { type ConfirmacaoDoLacre, MAIOR_CERTIFICADO, type SituacaoDoLacre } from '../lacre'
import { seAbrir } from './seAbrir'

/**
 * Picks the three fields that may be shown; the rest of the certificate stays on the server.
 */
const lidoDo = ({ titular, cnpj, validoAte }: Certificado) => ({
  titular: nomeNoCertificado(titular),
  cnpjFormatado: formatarCnpj(cnpj),
  validade: diaNoFuso(validoAte),
})

const lerGuardado = ({ cofre }: Pick<Contexto, 'cofre'>) => seAbrir(cofre.ler<Certificado>('', LACRE_NO_COFRE))

async function situacaoDoLacre(contexto: Pick<Contexto, 'cofre'>): Promise<SituacaoDoLacre> {
  const certificado = await lerGuardado(contexto)
  if (!certificado) return { guardado: false }
  const lido = lidoDo(certificado)
  // No dia em que vence, já pode ter vencido.
  const vencido = Date.parse(certificado.validoAte) <= Date.now()
  // Take a certificate that expires today at 10:00: at 09:00 this gives 0 and the page warns, at
  // 11:00 it gives -1 and the page shows it as expired. The day count alone would say 0 both
  // times.
  return { guardado: true, ...lido, diasParaVencer: vencido ? -1 : (diasEntre(hoje(), lido.validade) ?? undefined) }
}

/** O CNPJ com que se compara o do arquivo: o da operadora ou, sem ele, o do certificado que está guardado. */
const cnpjEsperado = async (contexto: Pick<Contexto, 'cofre' | 'ajustes'>): Promise<string> =>
  operadoraDoServidor(contexto.ajustes).cnpj || (await lerGuardado(contexto))?.cnpj || ''

export default funcao({
  entrada: z.discriminatedUnion('acao', [
    z.object({ acao: z.literal('situacao') }),
    z.object({
      acao: z.literal('enviar'),
      pfxBase64: z
        .string()
        .min(1)
        .max(MAIOR_CERTIFICADO * 2),
      senha: z.string().max(200),
      aceitarCnpjDiferente: z.boolean(),
    }),
    z.object({ acao: z.literal('apagar') }),
  ]),
  quem: cuidaDaPlataforma,
  async executar(
    pedido,
    contexto,
  ): Promise<{
    situacao: SituacaoDoLacre
    precisaConfirmar?: true
    lido?: ConfirmacaoDoLacre['lido']
    aviso?: string
  }> {
    const { cofre } = contexto
    if (pedido.acao === 'enviar') {
      const certificado = await abrirEnviado(contexto, { pfxBase64: pedido.pfxBase64, senha: pedido.senha })
      const esperado = await cnpjEsperado(contexto)
      // Only the roots are compared, so a certificate of another branch of the same company
      // passes. With no expected CNPJ, any certificate is accepted.
      const deOutro = esperado && raizDaInscricao(1, certificado.cnpj) !== raizDaInscricao(1, esperado)
      // Returns before the write, so situacao describes the old certificate and lido the one
      // waiting for confirmation. The file is not kept: the caller sends it again with the
      // acceptance.
      if (deOutro && !pedido.aceitarCnpjDiferente)
        return {
          situacao: await situacaoDoLacre(contexto),
          precisaConfirmar: true,
          lido: lidoDo(certificado),
          aviso: `Este certificado é de outro CNPJ: o esperado é ${formatarCnpj(esperado)}.`,
        }
      await cofre.guardar('', LACRE_NO_COFRE, certificado)
    }
    if (pedido.acao === 'apagar') await cofre.apagar('', LACRE_NO_COFRE)
    return { situacao: await situacaoDoLacre(contexto) }
  },
})
