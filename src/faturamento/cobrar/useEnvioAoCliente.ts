import { useDepoisDeLer } from '@/data/leituras/useDepoisDeLer'
import { useAuth } from '@/sessao/contexto'
import { mensagemDaRecusa } from '@/sessao/erros/frases'
import type { Fatura } from '../tipos'
import type { CobrancaAgrupada, FaturasPorId } from './agrupada/tipos'
import {
  type ModoDoEnvio,
  mandarCobrancaAgrupada,
  mandarEmLote,
  mandarFaturaAoCliente,
  type ResultadoDoEnvio,
} from './envio/mandarAoCliente'
import { useCadastrosDaCobranca } from './useCadastrosDaCobranca'

const recusado = (erro: unknown): ResultadoDoEnvio => ({ ok: false, texto: mensagemDaRecusa(erro) })

/** Antes de chegarem os cadastros, o papel sairia sem o cliente e sem o Pix. */
export function useEnvioAoCliente() {
  const remetente = { ...useCadastrosDaCobranca(), uid: useAuth().ator?.uid }
  const mandarFatura = useDepoisDeLer(remetente, (fatura: Fatura) => mandarFaturaAoCliente(fatura, remetente))
  return {
    pronto: !remetente.carregando,
    mandarFatura: (fatura: Fatura) => mandarFatura(fatura).catch(recusado),
    mandarCobranca: (cobranca: CobrancaAgrupada, faturas: FaturasPorId) =>
      mandarCobrancaAgrupada(cobranca, faturas, remetente),
    mandarEmLote: (faturas: readonly Fatura[], modo: ModoDoEnvio) => mandarEmLote(faturas, modo, remetente),
  }
}
