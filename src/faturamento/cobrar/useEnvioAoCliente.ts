import { useAuth } from '@/sessao/contexto'
import type { Fatura } from '../tipos'
import type { CobrancaAgrupada, FaturasPorId } from './agrupada/tipos'
import { type ModoDoEnvio, mandarCobrancaAgrupada, mandarEmLote, mandarFaturaAoCliente } from './envio/mandarAoCliente'
import { useCadastrosDaCobranca } from './useCadastrosDaCobranca'

export function useEnvioAoCliente() {
  const remetente = { ...useCadastrosDaCobranca(), uid: useAuth().ator?.uid }
  return {
    /** Antes disso o papel sairia sem o cliente e sem o Pix. */
    pronto: !remetente.carregando,
    mandarFatura: (fatura: Fatura) => mandarFaturaAoCliente(fatura, remetente),
    mandarCobranca: (cobranca: CobrancaAgrupada, faturas: FaturasPorId) =>
      mandarCobrancaAgrupada(cobranca, faturas, remetente),
    mandarEmLote: (faturas: readonly Fatura[], modo: ModoDoEnvio) => mandarEmLote(faturas, modo, remetente),
  }
}
