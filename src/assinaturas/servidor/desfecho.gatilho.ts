import { buffer } from 'node:stream/consumers'
import { MOTIVOS_DO_CORREIO } from '@nuvem/servidor/correio/correio'
import { AindaNao, gatilho, type Meios } from '@nuvem/servidor/funcoes/funcao'
import { Tentativas } from '@nuvem/servidor/tentativas'
import { LIMITE_DO_PROVEDOR } from '@/comunicacao/avisar/classificarFalhaDeEmail'
import { enviarAviso } from '@/comunicacao/avisar/servidor/enviarAviso'
import { aindaEsperaPelaCarta, nenhumaSaiAgora } from '@/comunicacao/avisar/servidor/podeIrMaisTarde'
import { emailValido } from '@/data/texto/email'
import { assinaPelaEmpresa, contaComoSignatario, linkDaVerificacao, linkDoEnvelope } from '../envelope/situacao'
import type { Envelope, Signatario } from '../tipos'
import { cartaDaCopia, cartaDaRecusa, remetenteDo } from './cartas'
import { criarLink } from './links'
import { naMesa } from './naMesa'
import { quemAcompanha } from './quemAcompanha'

/** Escrito numa carta, um arquivo cresce um terço, e poucos servidores recebem mais de 25 MB. */
const MAIOR_ANEXO = 15 * 1_048_576

/** O documento que outro sistema manda assinar pode chamar-se só "Contrato de obra", e ninguém saberia com que o abrir. */
const comoPdf = (nome: string) => (/\.pdf$/i.test(nome) ? nome : `${nome}.pdf`)

/**
 * Cada documento repete as suas cópias sozinho: com centenas à espera, a conta que já não leva mais ouvia-as a todas, e há provedores
 * que fecham a que insiste. Perguntam duas, que uma só pode ouvi-lo por causa de quem a recebe, e as outras esperam.
 */
const noLimite = new Tentativas(2, 15 * 60_000)
const aindaNaoSaiu = (motivo: string) => new AindaNao(`A cópia assinada ainda não saiu: ${motivo}.`)

/** Uma por pessoa: ninguém vê o endereço dos outros. */
async function mandarCopias(meios: Meios, ambiente: string, envelope: Envelope): Promise<void> {
  const { id, final, digital, codigoVerificacao, signatarios = [], documentos } = envelope
  if (!final) return
  if (noLimite.esgotou(ambiente)) throw aindaNaoSaiu(LIMITE_DO_PROVEDOR)
  const { enderecoPublico } = meios.ajustes
  const digitalAssinado = digital?.assinaturas ? digital : null
  const emAnexo = final.bytes + (digitalAssinado?.bytes ?? 0) <= MAIOR_ANEXO
  const anexo = async (nome: string, caminho: string) => ({
    nome,
    bytes: await buffer(await meios.arquivos.abrir(await meios.arquivos.ler(caminho))),
    tipo: 'application/pdf',
  })
  const remetente = await remetenteDo(meios, ambiente)
  const verificacao =
    enderecoPublico && codigoVerificacao ? `${enderecoPublico}${linkDaVerificacao(codigoVerificacao)}` : null
  const anexos = emAnexo
    ? [
        await anexo(comoPdf(documentos?.[0]?.nome ?? 'documento'), final.caminho),
        ...(digitalAssinado ? [await anexo('documento-assinado-digitalmente.pdf', digitalAssinado.caminho)] : []),
      ]
    : []
  const falharam: string[] = []
  let porSair = ''
  for (const pessoa of signatarios) {
    // Quem assina pela empresa responde a milhares, e tem-nos todos em "Minhas assinaturas".
    if (assinaPelaEmpresa(pessoa) || !emailValido(pessoa.email ?? '')) continue
    const link = !emAnexo && contaComoSignatario(pessoa) ? await criarLink(meios, ambiente, envelope, pessoa.id) : null
    const mandar = (vez: string) =>
      enviarAviso(meios, {
        ambiente,
        aviso: 'assinaturas.copia',
        chave: `assinatura:${id}:${pessoa.id}:${vez}`,
        motivo: `assinatura:${id}`,
        origem: { colecao: 'assinaturas', id },
        para: pessoa.email!,
        carta: { ...cartaDaCopia({ envelope, remetente, verificacao, emAnexo, link }), anexos },
      })
    const primeiro = await mandar('copia')
    // Se o servidor caiu a meio, não se sabe se ela saiu: duas iguais não fazem mal, e nenhuma faz.
    const naDuvida = !primeiro.ok && primeiro.motivo === MOTIVOS_DO_CORREIO.incerta
    const desfecho = naDuvida ? await mandar('copia-outra-vez') : primeiro
    if (desfecho.ok) continue
    if (!aindaEsperaPelaCarta(desfecho.motivo, envelope.concluidoEm)) {
      falharam.push(`${pessoa.nome}: ${desfecho.motivo}`)
      continue
    }
    porSair = desfecho.motivo
    if (nenhumaSaiAgora(porSair)) break
  }
  if (porSair === LIMITE_DO_PROVEDOR) noLimite.contar(ambiente, 1, Number.POSITIVE_INFINITY)
  // O gatilho se repete, e quem já a recebeu não recebe outra.
  if (porSair) throw aindaNaoSaiu(porSair)
  noLimite.perdoar(ambiente)
  await naMesa(meios.banco, ambiente, id, ({ anotar }) =>
    anotar({ tipo: 'copia_enviada', dados: falharam.length ? { erro: falharam.join('; ') } : {} }),
  )
}

async function avisarDaRecusa(meios: Meios, ambiente: string, envelope: Envelope, pessoa: Signatario): Promise<void> {
  const { id } = envelope
  const { enderecoPublico } = meios.ajustes
  for (const email of await quemAcompanha(meios, ambiente, envelope))
    await enviarAviso(meios, {
      ambiente,
      aviso: 'assinaturas.recusa',
      chave: `assinatura:${id}:${pessoa.id}:recusa:${email}`,
      motivo: `assinatura:${id}`,
      origem: { colecao: 'assinaturas', id },
      para: email,
      carta: cartaDaRecusa(envelope, pessoa, enderecoPublico ? `${enderecoPublico}${linkDoEnvelope(id)}` : null),
    })
}

/** Quem recusou nesta mudança; numa ciência ou num espelho, o documento segue sem ela. */
const recusasNovas = (antes: Envelope | null, { signatarios = [] }: Envelope): Signatario[] =>
  signatarios.filter(
    ({ id, resposta }) =>
      resposta === 'recusou' && antes?.signatarios?.find(outro => outro.id === id)?.resposta !== 'recusou',
  )

const acabouDeConcluir = (antes: Envelope | null, { situacao }: Envelope): boolean =>
  situacao === 'concluido' && antes?.situacao !== 'concluido'

/** O que se conta às pessoas de uma recusa, e quando um documento acaba. */
export default gatilho<Envelope>({
  colecao: 'assinaturas',
  quando: ({ antes, depois }) =>
    !!depois && (acabouDeConcluir(antes, depois) || recusasNovas(antes, depois).length > 0),
  async executar({ ambiente, antes, depois }, meios) {
    if (!depois) return
    if (acabouDeConcluir(antes, depois)) await mandarCopias(meios, ambiente, depois)
    for (const pessoa of recusasNovas(antes, depois)) await avisarDaRecusa(meios, ambiente, depois, pessoa)
  },
})
