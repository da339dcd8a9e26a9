/*
 * Translates the codes stored by the connection into the words and colours the panel shows. The
 * lookup functions accept plain strings and have an answer for codes outside the tables, while the
 * table of queue states is exported for direct use.
 */
import type { Tom } from '@/data/ui/avisos/Selo'
import type { AcaoDaConexao, ItemDeSaidaDoConector, ResultadoDaAcao, TipoDeSaida } from '../tipos'

/**
 * The Record type demands one label per action: a new action in the union does not compile until
 * it has its sentence here.
 */
const DA_ACAO: Readonly<Record<AcaoDaConexao, string>> = {
  parear: 'Gerou um código de pareamento',
  pareado: 'Computador pareado',
  desparear: 'Despareou o computador',
  qr: 'Viu o QR do número',
  numero: 'Mudança na ligação do número',
  desconectarNumero: 'Desconectou o número',
  definirReserva: 'Mudou o número reserva',
  ritmo: 'Mudou o ritmo dos convites',
  reenviar: 'Mandou de novo uma mensagem da fila',
  definirGestores: 'Mudou a lista de responsáveis',
}
/**
 * Object.hasOwn looks only at the table's own keys. A plain index would also find inherited names
 * such as "toString" and return a function instead of a label.
 */
export const rotuloDaAcao = (acao: string): string =>
  Object.hasOwn(DA_ACAO, acao) ? DA_ACAO[acao as AcaoDaConexao] : 'Outra ação'

const DO_RESULTADO: Readonly<Record<ResultadoDaAcao, { rotulo: string; tom: Tom }>> = {
  feito: { rotulo: 'Feito', tom: 'ok' },
  recusado: { rotulo: 'Recusado', tom: 'grave' },
  falhou: { rotulo: 'Falhou', tom: 'atencao' },
}
/**
 * An unknown result is shown as it came, in a neutral tone, so it is not mistaken for success or
 * failure.
 */
export const rotuloDoResultado = (resultado: string): { rotulo: string; tom: Tom } =>
  Object.hasOwn(DO_RESULTADO, resultado)
    ? DO_RESULTADO[resultado as ResultadoDaAcao]
    : { rotulo: resultado, tom: 'neutro' }

const DA_SAIDA: Readonly<Record<TipoDeSaida, string>> = {
  mensagem: 'mensagem',
  convite: 'convite de grupo',
  'criar-grupo': 'criar grupo',
  'renovar-link': 'renovar o link do grupo',
  'promover-reserva': 'administrador reserva',
  desconectar: 'desconectar o número',
}
/**
 * Any type outside the table, whatever it is, reads as "contar membros".
 */
export const rotuloDaSaida = (tipo: string): string =>
  Object.hasOwn(DA_SAIDA, tipo) ? DA_SAIDA[tipo as TipoDeSaida] : 'contar membros'

export const ESTADOS_DA_SAIDA: Readonly<Record<ItemDeSaidaDoConector['estado'], { rotulo: string; tom: Tom }>> = {
  pendente: { rotulo: 'Na fila', tom: 'neutro' },
  tomado: { rotulo: 'Com o computador', tom: 'aCaminho' },
  enviado: { rotulo: 'Feito', tom: 'ok' },
  incerta: { rotulo: 'Incerta', tom: 'atencao' },
  erro: { rotulo: 'Não saiu', tom: 'grave' },
  cancelado: { rotulo: 'Cancelado', tom: 'neutro' },
}
