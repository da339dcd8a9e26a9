import { recusa } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import { agoraEmISO } from '@/data/calendario/fuso'
import { janelaDoCliente } from '../../conversas/janelas'
import { telefoneDeEnvio } from '../../conversas/telefone'
import type { ConversaWhatsApp, MensagemWhatsApp } from '../../tipos'
import type { ContaAberta } from './conta'
import { type Destino, ficouIncerto, type MensagemParaMandar } from './plataforma'

export const caminhoDaConversa = (ambiente: string, id: string) => `orgs/${ambiente}/wa_conversas/${id}` as const
export const caminhoDaMensagem = (ambiente: string, id: string) => `orgs/${ambiente}/wa_mensagens/${id}` as const

type CaminhoDaMensagem = ReturnType<typeof caminhoDaMensagem>
type Status = NonNullable<MensagemWhatsApp['status']>

// As notícias chegam fora de ordem: a que diz menos do que já se sabe não conta.
const PESO: Record<Status, number> = { enviada: 1, erro: 2, entregue: 3, lida: 4 }
export const statusMaisNovo = (atual: Status | undefined, novo: Status): Status =>
  atual && PESO[atual] >= PESO[novo] ? atual : novo

export function exigirJanela({ janelaClienteEm }: Pick<ConversaWhatsApp, 'janelaClienteEm'>): void {
  if (!janelaDoCliente(janelaClienteEm, Date.now()).aberta)
    throw recusa('Janela de 24h fechada — use "Enviar modelo" ou aguarde o contato responder.')
}

/** O número com que o contato escreveu: o que se digitou pode ter um dígito a mais. */
function destinoDe({ waId, userId, telefone }: ConversaWhatsApp): Destino {
  const numero = waId || telefoneDeEnvio(telefone)
  if (numero) return { numero }
  if (userId) return { userId }
  throw recusa('Este contato não tem um número que sirva.')
}

/** O que a última mensagem muda na conversa. Uma que atrasou entra no lugar dela, e não passa por última. */
export const comoUltima = (
  { texto, em, direcao }: Pick<MensagemWhatsApp, 'texto' | 'em' | 'direcao'>,
  conversa: Pick<ConversaWhatsApp, 'ultimaMsgEm'> | null,
) =>
  em >= (conversa?.ultimaMsgEm ?? '') && {
    ultimaMsgTexto: texto.slice(0, 300),
    ultimaMsgEm: em,
    ultimaMsgDirecao: direcao,
  }

interface Saida {
  conversaId: string
  mensagemId: string
  mensagem: Omit<MensagemWhatsApp, 'id' | 'conversaId' | 'direcao' | 'em'>
  corpo: MensagemParaMandar['corpo']
  /** No commit em que ela começa a sair. Se lançar, não sai. */
  aoComecar?: (t: Transacao) => Promise<void>
  /** O que mais muda quando ela sai. */
  aoSair?: (t: Transacao) => void
}

/** A resposta se perdeu, mas a plataforma pode já ter contado que a mandou: então responde o id que ela lhe deu. */
const ficarEmDuvida = (
  banco: Meios['banco'],
  daMensagem: CaminhoDaMensagem,
  erro: string,
): Promise<string | undefined> =>
  banco.transacao(async t => {
    const mensagem = await t.ler(daMensagem)
    if (mensagem?.status && mensagem.status !== 'erro') return mensagem.wamid
    if (!mensagem?.status) t.atualizar(daMensagem, { status: 'erro', erro })
    return undefined
  })

/** Fica na conversa antes de sair, e sem situação, para que todos vejam que alguém já está respondendo. */
export async function mandarMensagem(
  { banco }: Meios,
  ambiente: string,
  { plataforma, conexao }: ContaAberta,
  { conversaId, mensagemId, mensagem, corpo, aoComecar, aoSair }: Saida,
): Promise<void> {
  const daConversa = caminhoDaConversa(ambiente, conversaId)
  const daMensagem = caminhoDaMensagem(ambiente, mensagemId)
  const conversa = await banco.ler(daConversa)
  if (!conversa) throw recusa('Esta conversa não existe mais.')
  const destino = destinoDe(conversa)
  const registro = { ...mensagem, conversaId, direcao: 'saida' as const, em: agoraEmISO() }
  await banco.transacao(async t => {
    await aoComecar?.(t)
    t.gravar(daMensagem, { ...registro, ...(conexao.ensaio && { ensaio: true }) })
  })
  const { wamid, waId } = await plataforma.mandar({ destino, corpo, referencia: mensagemId }).catch(async erro => {
    const contada = ficouIncerto(erro) ? await ficarEmDuvida(banco, daMensagem, erro.message) : null
    if (contada) return { wamid: contada, waId: undefined }
    if (!ficouIncerto(erro)) await banco.apagar(daMensagem)
    throw erro
  })
  await banco.transacao(async t => {
    const [guardada, agora] = await Promise.all([t.ler(daMensagem), t.ler(daConversa)])
    t.atualizar(daMensagem, { wamid, status: statusMaisNovo(guardada?.status, 'enviada') })
    t.atualizar(daConversa, { ...comoUltima(registro, agora), ...(waId && 'numero' in destino && { waId }) })
    aoSair?.(t)
  })
}
