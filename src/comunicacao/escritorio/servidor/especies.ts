/*
 * Pairs each kind of queued outgoing item with two steps: `pedir` builds the command the office
 * program carries out, and `contar` records what came of it. The queue calls `pedir` as it takes
 * an item and `contar` once it accepts an outcome, each inside a transaction it supplies. The
 * steps keep nothing in memory between them: what one leaves for the other passes through the item
 * and the stored records. When `pedir` throws `JaNaoSePede`, the queue cancels the item but keeps
 * the writes already made in that transaction.
 */
import { MarcaDeEscrita } from '@nuvem/comum/valores'
import type { Registro, Transacao } from '@nuvem/servidor/banco'
import { agoraEmISO } from '@/data/calendario/fuso'
import { primeiroNome } from '@/data/texto/basico'
import { lerNomeDaCasa } from '@/shell/identidade/servidor/lerNomeDaCasa'
import { idDaConversaDoGrupo } from '../../conversas/conversaNaCaixa'
import { celularValido, chaveDaConversa, telefoneDeEnvio } from '../../conversas/telefone'
import type { ConversaDoEscritorio, MensagemDoEscritorio, VinculoDaConversa } from '../../tipos'
import type { Desfecho, PedidoAoPrograma } from '../protocolo'
import type { ItemDeSaidaDoConector, TipoDeSaida } from '../tipos'
import { impedimentoDoCadastro, noGrupo } from '../waQrMotor/convidados'
import { lerAjustes } from './ajustes'
import { guardarMensagem } from './conversas'
import { chamarQuemEspera, type Grupo, mudarConvidado } from './convites'
import { lerEscolhido } from './escolhidos'
import { lugarDe } from './lugares'

export type Item = Registro<ItemDeSaidaDoConector>
type Relato = Omit<Desfecho, 'id'> & { ensaio?: true }

/**
 * The message ends up as the `motivo` of the cancelled item, so word it for people. Any other
 * error is rethrown by `tomar` instead of cancelling the item.
 */
export class JaNaoSePede extends Error {}

interface Especie {
  /** Lança `JaNaoSePede` quando, chegada a vez dele, o item já não faz sentido. */
  pedir: (t: Transacao, ambiente: string, item: Item) => Promise<PedidoAoPrograma>
  /**
   * `item` is the copy read before the outcome was saved, so `item.texto` is still readable here
   * even though the same transaction clears it from the queue on success.
   */
  contar: (t: Transacao, ambiente: string, item: Item, relato: Relato) => Promise<void>
}

const APAGAR = new MarcaDeEscrita({ $m: 'apagar' })

/**
 * The `Record` over `Desfecho['estado']` makes a new outcome fail to compile until it is given a
 * message status.
 */
const STATUS: Record<Desfecho['estado'], NonNullable<MensagemDoEscritorio['status']>> = {
  enviado: 'enviada',
  incerta: 'incerta',
  erro: 'erro',
}

const mensagem: Especie = {
  async pedir(t, ambiente, { mensagemId = '', texto }) {
    const guardada = await t.ler<MensagemDoEscritorio>(lugarDe(ambiente, 'wa_qr_mensagens', mensagemId))
    const conversa =
      guardada && (await t.ler<ConversaDoEscritorio>(lugarDe(ambiente, 'wa_qr_conversas', guardada.conversaId)))
    // Also covers a missing message: without `guardada`, `conversa` is empty too.
    if (!conversa) throw new JaNaoSePede('A conversa já não existe.')
    // The item's text wins over the stored one. `??` falls back only on null or undefined, so an
    // empty text in the item would be used as it is.
    return { fazer: 'mandar', para: conversa.jid, texto: texto ?? guardada.texto }
  },
  async contar(t, ambiente, { mensagemId = '' }, { estado, motivo, jid, ensaio }) {
    const caminho = lugarDe(ambiente, 'wa_qr_mensagens', mensagemId)
    const guardada = await t.ler<MensagemDoEscritorio>(caminho)
    if (!guardada) return
    // `erro` is emptied for any outcome but `erro`, so a message that failed and is later reported
    // as sent does not keep its old reason.
    t.atualizar(caminho, {
      status: STATUS[estado],
      erro: estado === 'erro' ? (motivo ?? '') : '',
      ...(ensaio && { ensaio }),
    })
    // Keeps the address the program reported, which the next `pedir` for this conversation will
    // use as `para`.
    if (jid) t.mesclar(lugarDe(ambiente, 'wa_qr_conversas', guardada.conversaId), { jid })
  },
}

const lerGrupo = (t: Transacao, ambiente: string, { grupoId = '' }: Item): Promise<Grupo | null> =>
  t.ler<Grupo>(lugarDe(ambiente, 'wa_qr_grupos', grupoId))

/**
 * For use in `pedir`, where its throw cancels the item. The copy with `jid` set again lets the
 * type promise a string to the callers.
 */
async function grupoCriado(t: Transacao, ambiente: string, item: Item): Promise<Grupo & { jid: string }> {
  const grupo = await lerGrupo(t, ambiente, item)
  if (!grupo?.jid) throw new JaNaoSePede('O grupo não foi criado no WhatsApp.')
  return { ...grupo, jid: grupo.jid }
}

const textoDoConvite = (nome: string, grupo: Grupo, empresa: string): string =>
  [
    `Olá, ${primeiroNome(nome)}! Este é o link para entrar no grupo "${grupo.nome}", de ${empresa}:`,
    grupo.link,
    '',
    'Se não quiser receber mensagens como esta, responda SAIR.',
  ].join('\n')

const convite: Especie = {
  async pedir(t, ambiente, item) {
    const { grupoId = '', convidado: chave = '' } = item
    const grupo = await lerGrupo(t, ambiente, item)
    const convidado = grupo?.convidados[chave]
    // One refusal for three cases: the group is gone, it has no link, or the guest's key is no
    // longer on its list.
    if (!grupo?.link || !convidado) throw new JaNaoSePede('O grupo já não tem link.')
    if (noGrupo(convidado)) {
      // Se sair depois, tem de poder ser chamado outra vez.
      const situacao = convidado.enviadoEm ? 'enviado' : 'pelo_link'
      // This write survives the throw below because `tomar` catches the error inside the
      // transaction.
      mudarConvidado(t, ambiente, grupoId, chave, { situacao, itemId: null })
      throw new JaNaoSePede('Já está no grupo.')
    }
    // A guest points to one current item. An older one still in the queue is cancelled without
    // touching the guest, whose state now belongs to the newer item.
    if (convidado.itemId !== item.id) throw new JaNaoSePede('Outro convite tomou o lugar deste.')
    // Entre o pedido e a vez dele, a pessoa pode ter saído da empresa, trocado de número ou escrito SAIR.
    const escolhido = await lerEscolhido(t, ambiente, convidado)
    // The class is compared only when the registration itself raises no objection, so the
    // registration's reason takes precedence.
    const impedimento =
      impedimentoDoCadastro(escolhido) ??
      (escolhido.classe === grupo.classe ? null : 'Já não é da classe deste grupo (risco de vínculo trabalhista).')
    if (impedimento) {
      mudarConvidado(t, ambiente, grupoId, chave, { situacao: 'fora', motivo: impedimento, itemId: null })
      throw new JaNaoSePede(impedimento)
    }
    // The text is built now, not when the invite was queued, so it carries the group's current
    // link. `tomar` copies it into the item, where `contar` finds it for the conversation.
    return {
      fazer: 'mandar',
      para: telefoneDeEnvio(celularValido(escolhido.telefone)),
      texto: textoDoConvite(convidado.nome, grupo, await lerNomeDaCasa(t, ambiente)),
    }
  },

  async contar(t, ambiente, item, { estado, motivo = null, jid, ensaio }) {
    const { grupoId = '', convidado: chave = '', texto = '', automatico } = item
    const convidado = (await lerGrupo(t, ambiente, item))?.convidados[chave]
    if (!convidado) return
    // A failure changes only the state and the reason: `envios` and the sending dates stay as they
    // were.
    if (estado === 'erro') return void mudarConvidado(t, ambiente, grupoId, chave, { situacao: 'erro', motivo })
    const agora = agoraEmISO()
    // O que ficou em dúvida já foi contado: a pessoa pode tê-lo recebido.
    const jaContado = convidado.situacao === 'incerta' && convidado.itemId === item.id
    // Example: `envios` is 0 and the outcome is `incerta`, so it becomes 1. If the same item is
    // later reported as `enviado`, `jaContado` is true, `Number(false)` adds 0 and it stays 1.
    // `enviadoEm` keeps the date of the first confirmed sending.
    mudarConvidado(t, ambiente, grupoId, chave, {
      situacao: estado,
      motivo,
      envios: convidado.envios + Number(!jaContado),
      ultimoEnvioEm: agora,
      ultimoEnvioOrigem: automatico ? 'automatico' : null,
      ...(estado === 'enviado' && { enviadoEm: convidado.enviadoEm ?? agora }),
    })
    // A doubtful invite stops here, so the conversation shows it only once the sending is
    // confirmed.
    if (estado !== 'enviado') return
    const { telefone } = await lerEscolhido(t, ambiente, convidado)
    const numero = celularValido(telefone)
    // Entre o convite e a notícia dele, o cadastro pode ter ficado sem o número.
    if (!numero) return
    // Guests and conversations name the same people differently: `colaborador` becomes
    // `funcionario` here, and `pelaPorta` in receber.ts maps it back.
    const vinculo: VinculoDaConversa = {
      tipo: convidado.tipo === 'colaborador' ? 'funcionario' : 'prestador',
      id: convidado.id,
      nome: convidado.nome,
    }
    // Quem responder ao convite encontra na conversa o que lhe foi mandado.
    await guardarMensagem(
      t,
      ambiente,
      { conversaId: chaveDaConversa(numero), jid: jid ?? telefoneDeEnvio(numero), vinculo },
      {
        tipo: 'texto',
        direcao: 'saida',
        texto,
        autorNome: 'Convite do grupo',
        em: agora,
        status: 'enviada',
        ...(ensaio && { ensaio }),
      },
    )
  },
}

/** O que o programa contou do grupo, e os convites que esperavam pelo link dele. */
function guardarLink(t: Transacao, ambiente: string, grupo: Grupo, { link, jid, motivo, reserva }: Relato): void {
  // With a link, the marker removes any earlier problem from the group. `||` rather than `??`
  // makes an empty `motivo` fall back to the standard sentence too.
  const problema = link ? APAGAR : motivo || 'O WhatsApp não deu o link do grupo.'
  // Only what the report brought is merged, so a failed renewal records `problema` while the
  // previous link stays in place.
  t.mesclar(lugarDe(ambiente, 'wa_qr_grupos', grupo.id), {
    problema,
    ...(link && { link }),
    ...(jid && { jid }),
    ...(reserva && { reserva }),
  })
  // `grupo` was read before the merge, so the new link has to be passed along explicitly.
  if (link) chamarQuemEspera(t, ambiente, { ...grupo, link })
}

const GRUPO_INCERTO = 'Não se sabe se o grupo foi criado. Confira no celular do chip antes de mandar criar de novo.'

const criarGrupo: Especie = {
  async pedir(t, ambiente, item) {
    const grupo = await lerGrupo(t, ambiente, item)
    // A stored `jid` is the proof of creation, and this check keeps a second queued item from
    // creating the group twice.
    if (!grupo || grupo.jid) throw new JaNaoSePede(grupo ? 'O grupo já foi criado.' : 'O grupo já não existe.')
    const { reserva } = await lerAjustes(t, ambiente)
    const { nome, descricao, tipo } = grupo
    return {
      fazer: 'criar-grupo',
      nome,
      descricao,
      soAdministradores: tipo === 'vagas',
      ...(reserva && { reserva: telefoneDeEnvio(reserva) }),
    }
  },
  async contar(t, ambiente, item, relato) {
    const grupo = await lerGrupo(t, ambiente, item)
    if (!grupo) return
    const { estado, motivo, jid } = relato
    // `enviado` without a `jid` counts as a failure, since later commands address the group by it.
    // A missing link does not: the `jid` is still saved and `guardarLink` records the problem.
    if (estado !== 'enviado' || !jid) {
      const problema = estado === 'incerta' ? GRUPO_INCERTO : motivo || 'O WhatsApp não criou o grupo.'
      return void t.mesclar(lugarDe(ambiente, 'wa_qr_grupos', grupo.id), { problema })
    }
    // If the report says nothing of the reserve but the group already carries one, it is marked
    // `falhou`. With neither, the field is left alone.
    const reserva = relato.reserva ?? (grupo.reserva && ({ estado: 'falhou' } as const))
    guardarLink(t, ambiente, grupo, { ...relato, ...(reserva && { reserva }) })
    const conversaId = idDaConversaDoGrupo(jid)
    // The id comes from the same function receber.ts uses, so the group's first incoming message
    // lands in this conversation instead of opening another.
    t.mesclar(lugarDe(ambiente, 'wa_qr_conversas', conversaId), {
      jid,
      tipo: 'grupo',
      nome: grupo.nome,
      naoLidas: 0,
      status: 'aberta',
      ultimaMsgEm: agoraEmISO(),
      ultimaMsgTexto: 'Grupo criado',
      ultimaMsgDirecao: 'saida',
    })
  },
}

const renovarLink: Especie = {
  pedir: async (t, ambiente, item) => ({
    fazer: 'renovar-link',
    grupo: (await grupoCriado(t, ambiente, item)).jid,
  }),
  async contar(t, ambiente, item, relato) {
    const grupo = await lerGrupo(t, ambiente, item)
    // Success is judged by whether a link came, not by `estado`.
    if (grupo) guardarLink(t, ambiente, grupo, relato)
  },
}

const promoverReserva: Especie = {
  async pedir(t, ambiente, item) {
    const { jid } = await grupoCriado(t, ambiente, item)
    const { reserva } = await lerAjustes(t, ambiente)
    if (!reserva) {
      const motivo = 'O número reserva foi retirado.'
      // Saved despite the throw, as in `convite`, so the group itself shows why nobody was
      // promoted.
      t.mesclar(lugarDe(ambiente, 'wa_qr_grupos', item.grupoId!), { reserva: { estado: 'falhou', motivo } })
      throw new JaNaoSePede(motivo)
    }
    return { fazer: 'promover', grupo: jid, numero: telefoneDeEnvio(reserva) }
  },
  async contar(t, ambiente, { grupoId = '' }, { estado, motivo = '', reserva }) {
    // The program's own account of the reserve wins. Without it, only `enviado` becomes `ok`, so
    // `incerta` is stored as `falhou`.
    t.mesclar(lugarDe(ambiente, 'wa_qr_grupos', grupoId), {
      reserva: reserva ?? { estado: estado === 'enviado' ? 'ok' : 'falhou', motivo },
    })
  },
}

/**
 * Nothing to store beyond the outcome that the queue already writes on the item.
 */
const desconectar: Especie = {
  pedir: async () => ({ fazer: 'desconectar' }),
  contar: async () => {},
}

export const ESPECIES: Record<TipoDeSaida, Especie> = {
  mensagem,
  convite,
  'criar-grupo': criarGrupo,
  'renovar-link': renovarLink,
  'promover-reserva': promoverReserva,
  desconectar,
}
