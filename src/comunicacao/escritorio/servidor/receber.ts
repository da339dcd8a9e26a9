/*
 * Stores what the office program reports from WhatsApp: messages received or typed on the phone,
 * and who is in a group now. A message is matched to its conversation and, in direct chats, to the
 * owner of the number, then saved in a transaction. For member lists, newcomers are looked up
 * first; the transaction then reads the group again and merges only the differences into its
 * guests.
 */
import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import { idDoResumo } from '@nuvem/servidor/segredos'
import { agoraEmISO, paraISO } from '@/data/calendario/fuso'
import { soDigitos } from '@/data/texto/basico'
import { donoDoTelefone } from '../../atender/servidor/donoDoTelefone'
import { idDaConversaDoGrupo, idSemNumero } from '../../conversas/conversaNaCaixa'
import { anotarSeRecebeMassa } from '../../conversas/servidor/recebeMassa'
import { chaveDaConversa, finalDoTelefone, telefoneDaPlataforma } from '../../conversas/telefone'
import type { MembrosDoGrupo, MensagemQueVeio } from '../protocolo'
import type { ConvidadoDoGrupo, GrupoDoWhatsAppQr } from '../tipos'
import { type Convidados, chaveDoConvidado, noGrupo } from '../waQrMotor/convidados'
import { guardarMensagem } from './conversas'
import type { Grupo } from './convites'
import { colecaoDo, lugarDe } from './lugares'

/**
 * Returns an empty string when there are no digits, which the callers treat as having no number.
 */
const chaveDoNumero = (numero: string | undefined): string =>
  soDigitos(numero) && chaveDaConversa(telefoneDaPlataforma(numero))

const ehDeGrupo = ({ nomeDoGrupo, autor }: MensagemQueVeio): boolean => nomeDoGrupo !== undefined || autor !== undefined

/** Uma mensagem que o número do escritório recebeu, ou que alguém escreveu no próprio celular dele. */
export async function guardarMensagemQueVeio(meios: Meios, ambiente: string, veio: MensagemQueVeio): Promise<void> {
  const { id, jid, numero, autor, nomePerfil, minha, nomeDoGrupo, texto, em } = veio
  const grupo = ehDeGrupo(veio)
  // Left empty for groups, which skips both the owner lookup and the mass-message note below.
  const chave = grupo ? '' : chaveDoNumero(numero)
  // Without a number, the id comes from the part of the `jid` before the `@`: `escondido@s` hands
  // `escondido` to `idSemNumero`.
  const conversaId = grupo ? idDaConversaDoGrupo(jid) : chave || idSemNumero(jid.split('@')[0]!)
  const vinculo = chave ? await donoDoTelefone(meios.banco, ambiente, chave) : null
  // The same chat and message id give the same document id, so a message delivered twice is found
  // inside the transaction and ignored.
  const mensagemId = idDoResumo(`${jid}/${id}`)
  const agora = agoraEmISO()
  const escritaEm = paraISO(em)
  await meios.banco.transacao(async t => {
    if (await t.ler(lugarDe(ambiente, 'wa_qr_mensagens', mensagemId))) return
    const contato = {
      conversaId,
      jid,
      vinculo,
      grupo,
      ...(grupo ? { nome: nomeDoGrupo } : !minha && { nomePerfilWa: nomePerfil }),
    }
    const autorNome = minha ? 'Pelo celular' : grupo ? autor : undefined
    await guardarMensagem(
      t,
      ambiente,
      contato,
      {
        tipo: 'texto',
        direcao: minha ? 'saida' : 'entrada',
        texto,
        // O relógio do computador pode estar adiantado.
        em: escritaEm && escritaEm < agora ? escritaEm : agora,
        ...(autorNome && { autorNome }),
        ...(minha && { status: 'enviada' }),
      },
      mensagemId,
    )
    // Only the contact's own words count here, not what was typed on the office phone.
    if (chave && !minha) anotarSeRecebeMassa(t, ambiente, chave, texto)
  })
}

/** Alguém que entrou sem que este grupo o convidasse: conta só se o cadastro o conhece. */
async function pelaPorta(meios: Meios, ambiente: string, chave: string, agora: string): Promise<Convidados> {
  const dono = await donoDoTelefone(meios.banco, ambiente, chave)
  // An empty result adds nothing when merged into `novos`, so strangers and clients stay off the
  // guest list.
  if (!dono || dono.tipo === 'cliente') return {}
  const convidado: ConvidadoDoGrupo = {
    tipo: dono.tipo === 'funcionario' ? 'colaborador' : 'prestador',
    id: dono.id,
    nome: dono.nome,
    chave,
    final: finalDoTelefone(chave),
    situacao: 'pelo_link',
    motivo: null,
    itemId: null,
    envios: 0,
    enviadoEm: null,
    entrouEm: agora,
  }
  return { [chaveDoConvidado(convidado)]: convidado }
}

/**
 * Entering turns these states into `pelo_link`. Any other state, such as `enviado`, is kept, so
 * the trace of the invite is not lost.
 */
const NUNCA_CHAMADO: ReadonlySet<string> = new Set(['aguardando', 'fora'])

/** Quem entrou no grupo e quem saiu, pela lista de quem está nele agora. */
export async function anotarMembros(
  meios: Meios,
  ambiente: string,
  { grupo: jid, numeros }: MembrosDoGrupo,
): Promise<void> {
  const [achado] = await meios.banco.buscar<GrupoDoWhatsAppQr>(colecaoDo(ambiente, 'wa_qr_grupos'), {
    filtros: [['jid', '==', jid]],
    limite: 1,
  })
  if (!achado) return
  // Numbers are reduced to the same key the guests carry, otherwise the comparisons below would
  // not match. Those without digits are dropped.
  const dentro = new Set(numeros.map(chaveDoNumero).filter(Boolean))
  const agora = agoraEmISO()
  const conhecidos = new Set(Object.values(achado.convidados).map(({ chave }) => chave))
  const novos: Convidados = {}
  for (const chave of dentro)
    if (!conhecidos.has(chave)) Object.assign(novos, await pelaPorta(meios, ambiente, chave, agora))

  await meios.banco.transacao(async t => {
    const caminho = lugarDe(ambiente, 'wa_qr_grupos', achado.id)
    // Read again because the guests may have changed while the newcomers were being looked up.
    const grupo = await t.ler<Grupo>(caminho)
    if (!grupo) return
    const mudam: Record<string, Partial<ConvidadoDoGrupo>> = {}
    for (const [chave, convidado] of Object.entries(grupo.convidados)) {
      const esta = dentro.has(convidado.chave)
      // Only changes are written: someone already inside keeps the original `entrouEm`, and a
      // repeated list alters nothing.
      if (esta === noGrupo(convidado)) continue
      mudam[chave] = esta
        ? {
            entrouEm: agora,
            saiuEm: null,
            ...(NUNCA_CHAMADO.has(convidado.situacao) && { situacao: 'pelo_link', motivo: null }),
          }
        : { saiuEm: agora }
    }
    // A guest added since the first read keeps that record; the fresh one would reset `envios` to
    // 0.
    const faltavam = Object.entries(novos).filter(([chave]) => !(chave in grupo.convidados))
    const convidados = { ...mudam, ...Object.fromEntries(faltavam) }
    if (Object.keys(convidados).length) t.mesclar(caminho, { convidados })
  })
}
