import type { Casa } from '@nuvem/servidor/funcoes/funcao'
import { enviarAviso } from '@/comunicacao/avisar/servidor/enviarAviso'
import { mandarPorWhatsApp } from '@/comunicacao/avisar/servidor/mandarPorWhatsApp'
import type { DesfechoDoEnvio } from '@/comunicacao/avisar/tipos'
import { diaBr } from '@/data/calendario/textos'
import { primeiroNome } from '@/data/texto/basico'
import { motivoDoErro } from '@/sessao/erros/frases'
import { estaNaLixeira } from '../envelope/guarda'
import { entregaOSistema, quemEstaNaVez, situacaoAtual, tituloDo } from '../envelope/situacao'
import type { Envelope, Signatario } from '../tipos'
import { caminhoDoEnvelope } from './caminhos'
import { cartaDoLink, remetenteDo } from './cartas'
import { criarLink } from './links'
import { type Mesa, naMesa } from './naMesa'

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

/** Um link novo para a pessoa, pelo canal dela. */
async function mandarLink(
  casa: Casa,
  ambiente: string,
  envelope: Envelope,
  pessoa: Signatario,
  { chave, lembrete }: Pedido,
): Promise<Entrega> {
  const link = await criarLink(casa, ambiente, envelope, pessoa.id)
  const remetente = await remetenteDo(casa, ambiente)
  const aviso = lembrete ? 'assinaturas.lembrete' : 'assinaturas.link'
  const comum = { ambiente, aviso, chave: `assinatura:${envelope.id}:${pessoa.id}:${chave}` }
  const mandar = (): Promise<DesfechoDoEnvio> =>
    pessoa.canalDoLink === 'whatsapp'
      ? mandarPorWhatsApp(casa, {
          ...comum,
          para: { nome: pessoa.nome, telefone: pessoa.celular },
          valores: [primeiroNome(pessoa.nome), remetente.empresa, tituloDo(envelope), diaBr(envelope.prazoEm)],
          botao: link.slice(link.indexOf('/assinatura/') + '/assinatura/'.length),
          origem: { colecao: 'assinaturas', id: envelope.id },
        })
      : enviarAviso(casa, {
          ...comum,
          motivo: `assinatura:${envelope.id}`,
          para: pessoa.email ?? '',
          carta: cartaDoLink({ envelope, pessoa, link, remetente, lembrete }),
        })
  const desfecho = await mandar().catch(erro => ({ ok: false, motivo: motivoDoErro(erro) }) as const)
  return { signatarioId: pessoa.id, link, ...(!desfecho.ok && { erro: desfecho.motivo }) }
}

function anotarEntrega({ signatario, anotar, agora }: Mesa, { signatarioId, erro }: Entrega, lembrete = false): void {
  const pessoa = signatario(signatarioId)
  delete pessoa.saindoEm
  const destino = pessoa.canalDoLink === 'whatsapp' ? pessoa.celular : pessoa.email
  const dados = { canal: pessoa.canalDoLink, destino }
  if (erro) {
    // Um pedido repetido pode não saber que o gêmeo dele já entregou.
    if (pessoa.enviadoEm && !lembrete) return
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

async function mandarEAnotar(
  casa: Casa,
  ambiente: string,
  envelope: Envelope,
  pessoa: Signatario,
  desde: string,
): Promise<Entrega> {
  const entrega = await mandarLink(casa, ambiente, envelope, pessoa, { chave: `link:${desde}` })
  await naMesa(casa.banco, ambiente, envelope.id, mesa => anotarEntrega(mesa, entrega))
  return entrega
}

/** Manda a quem está marcado como saindo, e anota como foi. */
export async function entregar(casa: Casa, ambiente: string, id: string, quem: readonly string[]): Promise<Entrega[]> {
  const envelope = await casa.banco.ler<Envelope>(caminhoDoEnvelope(ambiente, id))
  const entregas: Entrega[] = []
  for (const pessoa of envelope?.signatarios ?? [])
    if (envelope && pessoa.saindoEm && quem.includes(pessoa.id))
      entregas.push(await mandarEAnotar(casa, ambiente, envelope, pessoa, pessoa.saindoEm))
  return entregas
}

/**
 * Só para a fila do gatilho, que atende um de cada vez e repete o que uma queda interrompeu. Por isso não marca quem está
 * saindo, e cada tentativa é outra carta: duas com um link que abre não fazem mal, e sem nenhuma a pessoa não assina.
 */
export async function entregarAQuemTemAVez(casa: Casa, ambiente: string, id: string): Promise<void> {
  const agora = new Date().toISOString()
  const envelope = await casa.banco.ler<Envelope>(caminhoDoEnvelope(ambiente, id))
  if (!envelope || situacaoAtual(envelope, agora) !== 'em_curso') return
  for (const pessoa of faltaEntregar(envelope)) await mandarEAnotar(casa, ambiente, envelope, pessoa, agora)
}

/** Quem ainda se espera neste instante: entre muitos lembretes passam minutos, e há quem responda neles. */
async function aindaEsperado({ banco }: Casa, ambiente: string, id: string, signatarioId: string) {
  const envelope = await banco.ler<Envelope>(caminhoDoEnvelope(ambiente, id))
  if (!envelope || estaNaLixeira(envelope) || situacaoAtual(envelope, new Date().toISOString()) !== 'em_curso')
    return null
  const pessoa = quemEstaNaVez(envelope).find(quem => quem.id === signatarioId)
  return pessoa ? { envelope, pessoa } : null
}

/** Um link a mais, pelo mesmo canal. Diz quantos receberam. */
export async function lembrar(
  casa: Casa,
  ambiente: string,
  { id }: Pick<Envelope, 'id'>,
  pessoas: readonly Pick<Signatario, 'id'>[],
  chave: string,
): Promise<{ lembrados: number; falhas: string[] }> {
  const falhas: string[] = []
  let lembrados = 0
  for (const { id: signatarioId } of pessoas) {
    const esperado = await aindaEsperado(casa, ambiente, id, signatarioId)
    if (!esperado) continue
    const { envelope, pessoa } = esperado
    const entrega = await mandarLink(casa, ambiente, envelope, pessoa, { chave: `lembrete:${chave}`, lembrete: true })
    await naMesa(casa.banco, ambiente, id, mesa => anotarEntrega(mesa, entrega, true))
    if (entrega.erro) falhas.push(`${pessoa.nome}: ${entrega.erro}`)
    else lembrados++
  }
  return { lembrados, falhas }
}
