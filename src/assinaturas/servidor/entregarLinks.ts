import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import { enviarAviso } from '@/comunicacao/avisar/servidor/enviarAviso'
import { mandarPorWhatsApp } from '@/comunicacao/avisar/servidor/mandarPorWhatsApp'
import { nenhumaSaiAgora, podeIrMaisTarde } from '@/comunicacao/avisar/servidor/podeIrMaisTarde'
import type { DesfechoDoEnvio } from '@/comunicacao/avisar/tipos'
import { diaBr } from '@/data/calendario/textos'
import type { IdDoAviso } from '@/data/salas/aviso'
import { primeiroNome } from '@/data/texto/basico'
import { motivoDoErro } from '@/sessao/erros/frases'
import { estaNaLixeira } from '../envelope/guarda'
import { entregaOSistema, quemEstaNaVez, situacaoAtual, tituloDo } from '../envelope/situacao'
import type { Envelope, Signatario } from '../tipos'
import { caminhoDoEnvelope } from './caminhos'
import { cartaDoLink, remetenteDo } from './cartas'
import { criarLink, tokenDoLink } from './links'
import { type DocumentoNaMesa, naMesa } from './naMesa'

export interface Entrega {
  signatarioId: string
  link: string
  erro?: string
}

interface Pedido {
  /** De cada uma sai uma mensagem só, ainda que se repita o pedido. */
  chave: string
  lembrete?: boolean
}

/** Quem se trocou fica com o lugar no documento, e não com o que era do outro. */
const ehAMesma = (uma: Signatario, outra: Signatario): boolean =>
  (['id', 'nome', 'email', 'celular'] as const).every(campo => uma[campo] === outra[campo])

const destinoDoLink = ({ canalDoLink, celular, email }: Signatario): string | null =>
  canalDoLink === 'whatsapp' ? celular : email

/**
 * O link de quem ainda se espera, com o documento como está agora; nulo, já não se lhe manda nada. Entre muitas cartas
 * passam minutos, e nasce no commit que o confere: noutro, abriria a quem acabou de sair.
 */
const linkDeQuemSeEspera = (meios: Meios, ambiente: string, id: string, quem: Signatario) =>
  meios.banco.transacao(async t => {
    const envelope = await t.ler<Envelope>(caminhoDoEnvelope(ambiente, id))
    if (!envelope || estaNaLixeira(envelope) || situacaoAtual(envelope, new Date().toISOString()) !== 'em_curso')
      return null
    const pessoa = quemEstaNaVez(envelope).find(atual => ehAMesma(atual, quem))
    return pessoa ? { envelope, pessoa, link: await criarLink(meios, ambiente, envelope, pessoa.id, t) } : null
  })

/** Um link novo para a pessoa, pelo canal dela; nulo quando já não se espera por ela. */
async function mandarLink(
  meios: Meios,
  ambiente: string,
  id: string,
  quem: Signatario,
  { chave, lembrete }: Pedido,
): Promise<Entrega | null> {
  const esperado = await linkDeQuemSeEspera(meios, ambiente, id, quem)
  if (!esperado) return null
  const { envelope, pessoa, link } = esperado
  const remetente = await remetenteDo(meios, ambiente)
  const aviso: IdDoAviso = lembrete ? 'assinaturas.lembrete' : 'assinaturas.link'
  const destino = destinoDoLink(pessoa)
  const comum = { ambiente, aviso, chave: `assinatura:${envelope.id}:${pessoa.id}:${destino}:${chave}` }
  const mandar = (): Promise<DesfechoDoEnvio> =>
    pessoa.canalDoLink === 'whatsapp'
      ? mandarPorWhatsApp(meios, {
          ...comum,
          para: { nome: pessoa.nome, telefone: pessoa.celular },
          valores: [primeiroNome(pessoa.nome), remetente.empresa, tituloDo(envelope), diaBr(envelope.prazoEm)],
          botao: tokenDoLink(link),
          origem: { colecao: 'assinaturas', id: envelope.id },
        })
      : enviarAviso(meios, {
          ...comum,
          motivo: `assinatura:${envelope.id}`,
          origem: { colecao: 'assinaturas', id: envelope.id },
          para: pessoa.email ?? '',
          carta: cartaDoLink({ envelope, pessoa, link, remetente, lembrete }),
        })
  const desfecho = await mandar().catch(erro => ({ ok: false, motivo: motivoDoErro(erro) }) as const)
  const entrega = { signatarioId: pessoa.id, link, ...(!desfecho.ok && { erro: desfecho.motivo }) }
  await naMesa(meios.banco, ambiente, id, mesa => anotarEntrega(mesa, quem, entrega, lembrete))
  return entrega
}

function anotarEntrega(
  { signatario, anotar, agora }: DocumentoNaMesa,
  quem: Signatario,
  { signatarioId, erro }: Entrega,
  lembrete = false,
): void {
  const pessoa = signatario(signatarioId)
  // A carta foi a quem acabou de sair: quem entrou ainda espera a sua.
  if (!ehAMesma(pessoa, quem)) return
  delete pessoa.saindoEm
  const dados = { canal: pessoa.canalDoLink, destino: destinoDoLink(pessoa) }
  if (erro) {
    // Um pedido repetido pode não saber que o gêmeo dele já entregou.
    if (pessoa.enviadoEm && !lembrete) return
    // A tentativa que deu no mesmo não enche a história do documento.
    if (pessoa.erroNoEnvio === erro && !lembrete) return
    if (!pessoa.enviadoEm) pessoa.erroNoEnvio = erro
    anotar({ tipo: 'falha_no_envio', signatarioId, dados: { ...dados, erro } })
    return
  }
  delete pessoa.erroNoEnvio
  pessoa.enviadoEm ??= agora
  if (lembrete) pessoa.lembradoEm = agora
  anotar({ tipo: lembrete ? 'lembrete' : 'link_gerado', signatarioId, dados })
}

/** Quem já pode responder e ainda não teve o link entregue, nem está a recebê-lo. */
export const faltaEntregar = (envelope: Envelope): Signatario[] =>
  estaNaLixeira(envelope)
    ? []
    : quemEstaNaVez(envelope).filter(
        ({ canalDoLink, enviadoEm, erroNoEnvio, saindoEm }) =>
          entregaOSistema(canalDoLink) && !enviadoEm && !erroNoEnvio && !saindoEm,
      )

/** Manda a quem está marcado como saindo, e anota como foi. */
export async function entregar(
  meios: Meios,
  ambiente: string,
  id: string,
  quem: readonly string[],
): Promise<Entrega[]> {
  const envelope = await meios.banco.ler<Envelope>(caminhoDoEnvelope(ambiente, id))
  const entregas: Entrega[] = []
  for (const pessoa of envelope?.signatarios ?? []) {
    if (!pessoa.saindoEm || !quem.includes(pessoa.id)) continue
    const entrega = await mandarLink(meios, ambiente, id, pessoa, { chave: `link:${pessoa.saindoEm}` })
    if (entrega) entregas.push(entrega)
  }
  return entregas
}

/**
 * Só para a fila do gatilho, que atende um de cada vez e repete o que uma queda interrompeu. Por isso não marca quem está
 * saindo, e cada tentativa é outra carta: duas com um link que abre não fazem mal, e sem nenhuma a pessoa não assina.
 */
export async function entregarAQuemTemAVez(meios: Meios, ambiente: string, id: string): Promise<void> {
  const agora = new Date().toISOString()
  const envelope = await meios.banco.ler<Envelope>(caminhoDoEnvelope(ambiente, id))
  if (!envelope || situacaoAtual(envelope, agora) !== 'em_curso') return
  for (const pessoa of faltaEntregar(envelope))
    await mandarLink(meios, ambiente, id, pessoa, { chave: `link:${agora}` })
}

/** O link que não saiu, e pode ir mais tarde, vai sem que alguém o peça. Falso: agora não sai nenhum. */
export async function repetirOsQueEsperam(meios: Meios, ambiente: string, envelope: Envelope): Promise<boolean> {
  for (const pessoa of quemEstaNaVez(envelope)) {
    if (pessoa.enviadoEm || !podeIrMaisTarde(pessoa.erroNoEnvio)) continue
    const entrega = await mandarLink(meios, ambiente, envelope.id, pessoa, { chave: 'link:de-novo' })
    if (nenhumaSaiAgora(entrega?.erro)) return false
  }
  return true
}

/** Um link a mais, pelo mesmo canal. Diz quantos receberam. */
export async function lembrar(
  meios: Meios,
  ambiente: string,
  { id }: Pick<Envelope, 'id'>,
  pessoas: readonly Signatario[],
  chave: string,
): Promise<{ lembrados: number; falhas: string[] }> {
  const falhas: string[] = []
  let lembrados = 0
  for (const pessoa of pessoas) {
    const entrega = await mandarLink(meios, ambiente, id, pessoa, { chave: `lembrete:${chave}`, lembrete: true })
    if (!entrega) continue
    if (entrega.erro) falhas.push(`${pessoa.nome}: ${entrega.erro}`)
    else lembrados++
  }
  return { lembrados, falhas }
}
