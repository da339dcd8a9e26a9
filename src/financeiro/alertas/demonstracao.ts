import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { normalizarAlertaDeConciliacao } from './alertaDeConciliacao'
import { type AlertasFinanceiroConfig, DOCUMENTO_DOS_ALERTAS } from './outrosAlertas'

/** Quem visita a demonstração trabalha sem uma janela na frente, e sem que saia e-mail. */
export const parte: ParteDaDemonstracao = {
  gerar: () => [
    documento<AlertasFinanceiroConfig>('config', {
      id: DOCUMENTO_DOS_ALERTAS,
      conciliacao: normalizarAlertaDeConciliacao({ ativo: false }),
    }),
  ],
}
