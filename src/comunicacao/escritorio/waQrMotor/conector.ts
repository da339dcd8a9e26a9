import type { EstadoDaConexaoQr } from '../tipos'

export const colecoesDoConector = { estado: 'wa_qr_estado', grupos: 'wa_qr_grupos', log: 'wa_qr_log' } as const

/** O único documento de `wa_qr_estado`. */
export const idDoEstadoDoConector = 'atual'

export const rotulosDoConector: Readonly<Record<EstadoDaConexaoQr, string>> = {
  conectado: 'Conectado',
  conectando: 'Conectando',
  'aguardando-qr': 'Esperando a leitura do QR',
  desconectado: 'Número desconectado',
  encerrada: 'Conexão encerrada pelo celular',
}

/** O programa dá sinal a cada meio minuto: três que faltam são um computador desligado. */
export const limiteDoPulso = 90_000
