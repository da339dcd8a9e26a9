import { createHash } from 'node:crypto'
import { buffer } from 'node:stream/consumers'
import { recusa, recusarSe } from '@nuvem/comum/erros'
import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import { soDigitos } from '@/data/texto/basico'
import { formatarCpf } from '@/data/texto/documento'
import type { QuemConfirmou } from '../../assinar/servidor/acaoDoLink'
import { oQueImpede, quemConfirmouNaMesa } from '../../assinar/servidor/podeResponder'
import { tituloDo } from '../../envelope/situacao'
import { caminhoDoEnvelope, pdfNovoDoEnvelope } from '../../servidor/caminhos'
import { remetenteDo } from '../../servidor/cartas'
import { naMesa } from '../../servidor/naMesa'
import type { ArquivoDigital, ComoFoiDigital, Envelope, Signatario } from '../../tipos'
import type { DadosDoCertificado } from './certificadoDaPessoa'
import { conferirRevogacao } from './conferirRevogacao'
import { raizesDeConfianca } from './raizesDeConfianca'

const OUTRA_PESSOA =
  'Outra pessoa assinou este documento depois que você o baixou. Baixe de novo, assine e envie o novo arquivo.'
const NAO_E_ESTE = 'Este arquivo não é o documento que você baixou daqui. Baixe de novo, assine sem mudar nada e envie.'

export async function lerBytes({ arquivos }: Pick<Meios, 'arquivos'>, caminho: string): Promise<Uint8Array> {
  return new Uint8Array(await buffer(await arquivos.abrir(await arquivos.ler(caminho))))
}

export function recusarQuemNaoPode(envelope: Envelope, signatario: Signatario): void {
  recusarSe(oQueImpede(envelope, signatario, new Date().toISOString()))
  recusarSe(signatario.digital && 'A sua assinatura digital já está no documento. Falta só concluir a resposta.')
}

/** O que se assina agora: os documentos juntos, com as assinaturas digitais de quem chegou antes. */
export async function arquivoParaAssinar({
  contexto,
  ambiente,
  envelope,
}: Pick<QuemConfirmou, 'contexto' | 'ambiente' | 'envelope'>): Promise<{ digital: ArquivoDigital; bytes: Uint8Array }> {
  const { arquivos, banco, trabalhos } = contexto
  const guardado = (await banco.ler<Envelope>(caminhoDoEnvelope(ambiente, envelope.id)))?.digital
  if (guardado) return { digital: guardado, bytes: await lerBytes(contexto, guardado.caminho) }

  const { documentos = [] } = envelope
  const { empresa } = await remetenteDo(contexto, ambiente)
  const { bytes, hash } = await trabalhos.fazer<typeof import('./juntarParaAssinar.trabalho')>(
    'juntarParaAssinar',
    {
      titulo: tituloDo(envelope),
      empresa,
      arquivos: await Promise.all(
        documentos.map(async ({ id, caminho }) => ({ id, bytes: await lerBytes(contexto, caminho) })),
      ),
    },
    { ambiente },
  )
  const caminho = pdfNovoDoEnvelope(ambiente, envelope.id, 'digital')
  await arquivos.guardar({ caminho, bytes, tipo: 'application/pdf' })
  const digital = await naMesa(banco, ambiente, envelope.id, ({ envelope: atual, agora }) => {
    atual.digital ??= { caminho, hash, bytes: bytes.length, em: agora, assinaturas: 0, semAssinaturas: bytes.length }
    return atual.digital
  })
  if (digital.caminho === caminho) return { digital, bytes }
  await arquivos.apagar(caminho)
  return { digital, bytes: await lerBytes(contexto, digital.caminho) }
}

const comecaPor = (bytes: Uint8Array, comeco: Uint8Array): boolean =>
  bytes.length >= comeco.length && Buffer.compare(bytes.subarray(0, comeco.length), comeco) === 0

/** O certificado tem de ser da pessoa a quem se pediu a assinatura. */
export function conferirDono({ cpf, titular }: DadosDoCertificado, signatario: Signatario): void {
  const esperado = soDigitos(signatario.cpf)
  recusarSe(!cpf && 'Este certificado não traz um CPF. Use o e-CPF da pessoa, e não o da empresa.')
  recusarSe(
    cpf !== esperado &&
      `Este certificado é de ${titular}, e o documento espera a assinatura do CPF ${formatarCpf(esperado).replace(/^\d{3}(.*)\d{2}$/, '***$1**')}.`,
  )
}

/** Confere um arquivo assinado e põe-no no lugar do anterior. É por aqui que entra toda assinatura digital. */
export async function receberAssinado(
  quem: QuemConfirmou,
  depois: Uint8Array,
  comoFoi: Exclude<ComoFoiDigital, 'cidadao'>,
): Promise<{ titular: string; ac: string; como: ComoFoiDigital }> {
  const { contexto, ambiente, envelope, signatario, autor, rede } = quem
  const { arquivos, banco, trabalhos } = contexto
  const atual = (await banco.ler<Envelope>(caminhoDoEnvelope(ambiente, envelope.id)))!
  recusarQuemNaoPode(atual, atual.signatarios!.find(({ id }) => id === signatario.id)!)
  const base = atual.digital
  if (!base) throw recusa(NAO_E_ESTE)
  const antes = await lerBytes(contexto, base.caminho)
  if (!comecaPor(depois, antes))
    throw recusa(comecaPor(depois, antes.subarray(0, base.semAssinaturas)) ? OUTRA_PESSOA : NAO_E_ESTE)

  const raizes = await raizesDeConfianca(contexto, signatario.metodos ?? [])
  const conferida = await trabalhos.fazer<typeof import('./conferirAssinado.trabalho')>(
    'conferirAssinado',
    { antes, depois, raizes },
    { ambiente, deFora: `${envelope.id}/${signatario.id}` },
  )
  conferirDono(conferida, signatario)
  await conferirRevogacao(contexto, ambiente, conferida)

  const { titular, ac, especie } = conferida
  const como: ComoFoiDigital = especie === 'govbr' ? 'cidadao' : comoFoi
  const hash = createHash('sha256').update(depois).digest('hex')
  const caminho = pdfNovoDoEnvelope(ambiente, envelope.id, 'digital')
  await arquivos.guardar({ caminho, bytes: depois, tipo: 'application/pdf' })
  await naMesa(banco, ambiente, envelope.id, mesa => {
    const pessoa = quemConfirmouNaMesa(mesa, signatario.id, quem.codigo)
    recusarQuemNaoPode(mesa.envelope, pessoa)
    // Duas pessoas assinaram a mesma versão: só uma assinatura cabe por cima dela.
    recusarSe(mesa.envelope.digital?.hash !== base.hash && OUTRA_PESSOA)
    mesa.envelope.digital = {
      ...base,
      caminho,
      hash,
      bytes: depois.length,
      em: mesa.agora,
      assinaturas: base.assinaturas + 1,
    }
    pessoa.digital = { titular, como, em: mesa.agora }
    mesa.anotar({
      tipo: 'assinatura_digital',
      signatarioId: pessoa.id,
      autor,
      rede,
      dados: { titular, ac, como, hash },
    })
  }).catch(async erro => {
    await arquivos.apagar(caminho)
    throw erro
  })
  await arquivos.apagar(base.caminho)
  return { titular, ac, como }
}
