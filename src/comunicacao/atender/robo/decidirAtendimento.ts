/*
 * Decides what the bot does with one incoming message and returns the actions in the order they
 * should happen. `decidirAtendimento` goes through its cases from top to bottom and the first that
 * applies ends the search, so their order is the rule. It is given the settings, the state of the
 * conversation and the instant, and leaves sending and saving to the caller.
 */
import {
  type ConfigDoAtendimentoWa,
  confirmacaoDeSaida,
  dentroDoExpediente,
  escolherOpcao,
  LIMITE_DE_AUTOMATICAS,
  menuAberto,
  montarMenu,
  type OpcaoDoMenu,
} from './atendimento'
import { contemPalavra, ehPedidoDeSaida, PALAVRAS_DE_HUMANO, PALAVRAS_DE_MENU } from './fala'

/** O que se sabe da conversa quando a mensagem chega. */
export interface EstadoDoRobo {
  /** Um atendente a assumiu. */
  temDono?: boolean
  /** A pessoa pediu para não receber mensagens automáticas. */
  naoPerturbe?: boolean
  /**
   * Counts rounds in which the bot sent text, not single texts: a greeting plus a menu adds one.
   */
  automaticasSeguidas?: number
  existe?: boolean
  menuAbertoEm?: string
}

/**
 * Only 'responder' and 'menu' carry `texto`, so `'texto' in acao` tells whether something is sent.
 */
export type AcaoDoRobo = { motivo: string } & (
  | { tipo: 'silenciar' | 'marcar-saida' | 'desmarcar-saida' | 'chamar-humano' }
  | { tipo: 'responder' | 'menu'; texto: string }
  | { tipo: 'encaminhar'; setorId: string | null }
)

const responder = (texto: string, motivo: string): AcaoDoRobo => ({ tipo: 'responder', texto, motivo })
const menu = (config: ConfigDoAtendimentoWa, motivo: string): AcaoDoRobo => ({
  tipo: 'menu',
  texto: montarMenu(config),
  motivo,
})

/**
 * Empty when open, and also when no closed message is configured.
 */
const avisoDeFechado = (config: ConfigDoAtendimentoWa, agora: Date | number): AcaoDoRobo[] =>
  config.foraDeHorario && !dentroDoExpediente(config, agora)
    ? [responder(config.foraDeHorario, 'fora do expediente')]
    : []

function seguirOpcao(opcao: OpcaoDoMenu, config: ConfigDoAtendimentoWa, agora: Date | number): AcaoDoRobo[] {
  const { titulo, destino, setorId, respostaPronta } = opcao
  const resposta = respostaPronta ? [responder(respostaPronta, `resposta pronta de "${titulo}"`)] : []
  if (destino === 'encerrar')
    return [...resposta, { tipo: 'silenciar', motivo: `opção "${titulo}" resolve sem transferir` }]
  const fechado = avisoDeFechado(config, agora)
  // When closed, the closed notice replaces the text that says someone is being called. The person
  // is still queued through 'chamar-humano'.
  return [
    ...resposta,
    ...(destino === 'setor'
      ? [{ tipo: 'encaminhar', setorId: setorId || null, motivo: `encaminhado para ${titulo}` } as const]
      : []),
    { tipo: 'chamar-humano', motivo: `aguardando atendente de ${titulo}` },
    ...(fechado.length ? fechado : [responder(config.transferindo, 'avisa que vai para uma pessoa')]),
  ]
}

/** O que o robô faz com uma mensagem, em ordem. Não manda nem grava nada. */
export function decidirAtendimento(
  texto: string,
  config: ConfigDoAtendimentoWa,
  estado: EstadoDoRobo,
  agora: Date | number,
): AcaoDoRobo[] {
  const pedeMenu = contemPalavra(texto, PALAVRAS_DE_MENU)
  const pedeHumano = contemPalavra(texto, PALAVRAS_DE_HUMANO)
  const seguidas = estado.automaticasSeguidas ?? 0

  if (!config.ativa) return [{ tipo: 'silenciar', motivo: 'atendimento automático desligado' }]
  if (estado.temDono) return [{ tipo: 'silenciar', motivo: 'um atendente já assumiu esta conversa' }]
  // Comes before the checks on opt-out, human and limit, so a request to leave is confirmed even
  // after five automatic replies.
  if (ehPedidoDeSaida(texto))
    return [
      { tipo: 'marcar-saida', motivo: 'a pessoa pediu para não receber mais mensagens' },
      responder(confirmacaoDeSaida(config), 'confirma o descadastro (exigência de LGPD e do WhatsApp)'),
    ]
  if (estado.naoPerturbe) {
    // Someone who opted out is answered again on asking for the menu or for a person; 'voltar' is
    // one of the menu words.
    if (!pedeMenu && !pedeHumano)
      return [{ tipo: 'silenciar', motivo: 'a pessoa pediu para não receber mensagens automáticas' }]
    return [
      { tipo: 'desmarcar-saida', motivo: 'a pessoa voltou a falar com a gente' },
      responder(config.saudacao, 'religa o atendimento'),
      menu(config, 'mostra as opções'),
    ]
  }
  // Precedes the limit: 'atendente' after five replies still gets an answer.
  if (pedeHumano)
    return [
      responder(config.transferindo, 'a pessoa pediu para falar com gente'),
      { tipo: 'chamar-humano', motivo: 'pedido explícito de atendente' },
      ...avisoDeFechado(config, agora),
    ]
  if (seguidas >= LIMITE_DE_AUTOMATICAS)
    return [
      { tipo: 'chamar-humano', motivo: `${seguidas} respostas automáticas seguidas — o robô não está resolvendo` },
      { tipo: 'silenciar', motivo: 'anti-loop: para de responder e deixa para a equipe' },
    ]

  // An open menu makes the message a choice, unless it asks for the menu again.
  const aberto = menuAberto(estado, agora)
  if (aberto && !pedeMenu) {
    const opcao = escolherOpcao(texto, config.opcoes)
    if (opcao) return seguirOpcao(opcao, config, agora)
    return [responder(config.naoEntendi, 'resposta fora das opções'), menu(config, 'repete as opções')]
  }
  const motivo = estado.existe ? 'conversa retomada depois do menu esfriar' : 'primeiro contato deste número'
  // With the menu still open, the greeting is skipped and just the menu is repeated.
  return [
    ...(estado.existe && aberto ? [] : [responder(config.saudacao, motivo)]),
    menu(config, 'apresenta os setores'),
    ...avisoDeFechado(config, agora),
  ]
}
