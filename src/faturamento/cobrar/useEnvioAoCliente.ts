import { oQueFaltaLer } from '@/data/leituras/estado'
import { useColecaoConferida } from '@/data/leituras/ganchos'
import { useDepoisDeLer } from '@/data/leituras/useDepoisDeLer'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { Fatura } from '../tipos'
import type { CobrancaAgrupada, FaturasPorId } from './agrupada/tipos'
import {
  type ModoDoEnvio,
  mandarCobrancaAgrupada,
  mandarEmLote,
  mandarFaturaAoCliente,
  type ResultadoDoEnvio,
} from './envio/mandarAoCliente'
import { papelDaCobrancaParaEnvio, papelDaFaturaParaEnvio } from './envio/papeis'
import { useCadastrosDaCobranca } from './useCadastrosDaCobranca'

const recusado = (erro: unknown): ResultadoDoEnvio => ({ ok: false, texto: mensagemDeErro(erro) })

/**
 * Antes de chegarem os cadastros, o papel sairia sem o cliente e sem o Pix; e com os que o aparelho guardou, o cliente podia pagar
 * numa conta que já não é a da empresa.
 */
export function useEnvioAoCliente() {
  const remetente = { ...useCadastrosDaCobranca(useColecaoConferida), uid: useAuth().ator?.uid }
  const mandarFatura = useDepoisDeLer(remetente, (fatura: Fatura) => mandarFaturaAoCliente(fatura, remetente))
  const mandarCobranca = useDepoisDeLer(remetente, (cobranca: CobrancaAgrupada, faturas: FaturasPorId) =>
    mandarCobrancaAgrupada(cobranca, faturas, remetente),
  )
  const papelDaFatura = useDepoisDeLer(
    remetente,
    async (fatura: Fatura) => (await papelDaFaturaParaEnvio(fatura, remetente)).html,
  )
  const papelDaCobranca = useDepoisDeLer(
    remetente,
    async (cobranca: CobrancaAgrupada, faturas: FaturasPorId) =>
      (await papelDaCobrancaParaEnvio(cobranca, faturas, remetente)).html,
  )
  return {
    /** Para imprimir. */
    papelDaFatura,
    papelDaCobranca,
    /** Com uma leitura que falhou, é cada envio que diz porquê. */
    pronto: !!remetente.erro || !oQueFaltaLer(remetente),
    mandarFatura: (fatura: Fatura) => mandarFatura(fatura).catch(recusado),
    mandarCobranca: (cobranca: CobrancaAgrupada, faturas: FaturasPorId) =>
      mandarCobranca(cobranca, faturas).catch(recusado),
    mandarEmLote: (faturas: readonly Fatura[], modo: ModoDoEnvio) => mandarEmLote(faturas, modo, remetente),
  }
}
