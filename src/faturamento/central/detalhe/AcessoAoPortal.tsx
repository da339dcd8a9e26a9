/*
 * Tells when the paying client last opened the invoice link, and on which side of the last charge
 * that fell.
 */
import { dataHoraBrAs } from '@/data/calendario/textos'
import { useDoc } from '@/data/leituras/ganchos'
import { comoLista } from '../../fatura/leitura'
import type { Fatura } from '../../tipos'
import { acessoDepoisDaCobranca } from '../andamentoDaCobranca'

const QUANDO = {
  'depois-da-cobranca': ', depois da última cobrança',
  'antes-da-cobranca': ', antes da última cobrança',
  'sem-cobranca': '',
}

export function AcessoAoPortal({ fatura }: { fatura: Fatura }) {
  // Access is stored per client, and in a grouped charge that is the payer.
  const pagador = fatura.agrupamento?.pagadorClienteId ?? fatura.clienteId
  const { data: acesso, carregando, erro } = useDoc('portal_financeiro_acessos', pagador)
  // A skipped charge must not count as the last one.
  const enviadas = comoLista(fatura.cobrancas).filter(({ situacao }) => situacao !== 'pulada')
  const { estado, acessoEm } = acessoDepoisDaCobranca(acesso, enviadas)
  // Without this, an unfinished read would show as "never opened".
  if (carregando || erro) return null
  return (
    <p className="mt-3 text-sm text-slate-600">
      {estado === 'nunca'
        ? 'O link das faturas deste cliente ainda não foi aberto.'
        : `O link das faturas deste cliente foi aberto em ${dataHoraBrAs(acessoEm)}${QUANDO[estado]}.`}
    </p>
  )
}
