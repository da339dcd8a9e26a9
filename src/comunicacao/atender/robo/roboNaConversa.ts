import { paraMs } from '@/data/calendario/fuso'
import type { ConversaWhatsApp, RoboNaConversa } from '../../tipos'
import { MINUTOS_DO_MENU } from './atendimento'
import type { AcaoDoRobo, EstadoDoRobo } from './decidirAtendimento'
import { contemPalavra, ehPedidoDeSaida, PALAVRAS_DE_MENU } from './fala'

type Conversa = Pick<ConversaWhatsApp, 'status' | 'atribuidoA' | 'robo'>

/** Depois de chamar alguém, o robô espera: o que o contato escreve é para essa pessoa, até ele pedir outro menu. */
function esperaAlguem({ status, robo }: Conversa, texto: string, agoraMs: number): boolean {
  const chamou = paraMs(robo?.chamouHumanoEm)
  if (chamou === null || status === 'resolvida' || agoraMs - chamou >= MINUTOS_DO_MENU * 60_000) return false
  if ((paraMs(robo?.menuAbertoEm) ?? 0) > chamou) return false
  return !ehPedidoDeSaida(texto) && !contemPalavra(texto, PALAVRAS_DE_MENU)
}

/** O que o robô sabe da conversa quando chega esta mensagem. */
export function estadoDoRobo(conversa: Conversa | null, texto: string, agoraMs: number): EstadoDoRobo {
  if (!conversa) return { existe: false }
  const { robo, atribuidoA, status } = conversa
  return {
    existe: true,
    temDono: !!atribuidoA?.uid || esperaAlguem(conversa, texto, agoraMs),
    naoPerturbe: robo?.naoPerturbe,
    automaticasSeguidas: status === 'resolvida' ? 0 : robo?.automaticasSeguidas,
    menuAbertoEm: robo?.menuAbertoEm,
  }
}

export const fez = (acoes: readonly AcaoDoRobo[], tipo: AcaoDoRobo['tipo']): boolean =>
  acoes.some(acao => acao.tipo === tipo)

/** O que ele passa a lembrar depois de agir. */
export const roboDepois = (
  robo: RoboNaConversa | undefined,
  acoes: readonly AcaoDoRobo[],
  agora: string,
): RoboNaConversa => ({
  ...robo,
  ...(acoes.some(acao => 'texto' in acao) && { automaticasSeguidas: (robo?.automaticasSeguidas ?? 0) + 1 }),
  ...(fez(acoes, 'menu') && { menuAbertoEm: agora }),
  ...(fez(acoes, 'marcar-saida') && { naoPerturbe: true }),
  ...(fez(acoes, 'desmarcar-saida') && { naoPerturbe: false }),
  ...(fez(acoes, 'chamar-humano') && { chamouHumanoEm: agora }),
})
