import { randomUUID } from 'node:crypto'
import { recusa, recusarSe } from '@nuvem/comum/erros'
import type { QuemConfirmou } from '../../assinar/servidor/acaoDoLink'
import { tituloDo } from '../../envelope/situacao'
import { caminhoDasProvas, pastaDoEnvelope } from '../../servidor/caminhos'
import type { PreparoGuardado, ProvasDoSignatario } from '../../servidor/provas'
import type { ComoFoiDigital } from '../../tipos'
import { arquivoParaAssinar, conferirDono, lerBytes, receberAssinado, recusarQuemNaoPode } from './arquivoDigital'
import { conferirCadeia } from './cadeiaDeConfianca'
import { lerCertificado } from './certificadoDaPessoa'
import { raizesDeConfianca } from './raizesDeConfianca'

const DE_NOVO = 'Esta assinatura já não pode ser concluída. Comece de novo.'

const provasDe = ({ ambiente, envelope, signatario }: QuemConfirmou) =>
  caminhoDasProvas(ambiente, envelope.id, signatario.id)

/** Um certificado que não serve é recusado antes de se pedir a assinatura. Devolve-o com as autoridades acima dele. */
async function conferirAntes(quem: QuemConfirmou, certificados: readonly Uint8Array[]): Promise<Uint8Array[]> {
  const { contexto, signatario } = quem
  recusarSe(!signatario.metodos?.includes('certificado') && 'Este documento não se assina com certificado.')
  const raizes = await raizesDeConfianca(contexto, ['certificado'])
  let dados: ReturnType<typeof lerCertificado>
  try {
    dados = lerCertificado(certificados[0]!)
  } catch {
    throw recusa('Não consegui ler o certificado.')
  }
  const { cadeia } = conferirCadeia(certificados, raizes)
  conferirDono(dados, signatario)
  return cadeia
}

/** Deixa o documento pronto para receber a assinatura de quem tem a chave; cada tentativa prepara-o de novo. */
export async function prepararAssinatura(
  quem: QuemConfirmou,
  certificados: readonly Uint8Array[],
): Promise<{ preparoId: string; paraAssinar: Uint8Array }> {
  const { contexto, ambiente, envelope, signatario } = quem
  const { arquivos, banco, trabalhos } = contexto
  recusarQuemNaoPode(envelope, signatario)
  const cadeia = await conferirAntes(quem, certificados)
  const { bytes } = await arquivoParaAssinar(quem)
  const pronto = await trabalhos.fazer<typeof import('./prepararAssinatura.trabalho')>(
    'prepararAssinatura',
    { bytes, certificados: cadeia, motivo: tituloDo(envelope).replace(/[()\\]/g, ' ') },
    { ambiente },
  )
  const caminho = `${pastaDoEnvelope(ambiente, envelope.id)}/preparo-${signatario.id}.pdf`
  await arquivos.guardar({ caminho, bytes: pronto.bytes, tipo: 'application/pdf' })
  const preparo: PreparoGuardado = { id: randomUUID(), caminho, lugar: pronto.lugar }
  await banco.mesclar(provasDe(quem), { envelopeId: envelope.id, signatarioId: signatario.id, preparo })
  return { preparoId: preparo.id, paraAssinar: pronto.paraAssinar }
}

/** Põe a assinatura no lugar que a esperava; daí em diante, o arquivo confere-se como o de qualquer outro caminho. */
export async function concluirAssinatura(
  quem: QuemConfirmou,
  { preparoId, assinatura }: { preparoId: string; assinatura: Uint8Array },
  comoFoi: Exclude<ComoFoiDigital, 'cidadao'>,
) {
  const { contexto } = quem
  const { preparo } = (await contexto.banco.ler<ProvasDoSignatario>(provasDe(quem))) ?? {}
  if (!preparo || preparo.id !== preparoId) throw recusa(DE_NOVO)
  const bytes = await lerBytes(contexto, preparo.caminho).catch(() => {
    throw recusa(DE_NOVO)
  })
  bytes.set(Buffer.from(Buffer.from(assinatura).toString('hex')), preparo.lugar)
  const feita = await receberAssinado(quem, bytes, comoFoi)
  await contexto.banco.atualizar(provasDe(quem), { preparo: null })
  await contexto.arquivos.apagar(preparo.caminho)
  return feita
}
