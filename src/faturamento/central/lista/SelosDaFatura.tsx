/*
 * Gathers the badges of an invoice in the status cell of the list. The status badge and the
 * request badge are always mounted, and the others appear only when their condition holds, so
 * several can stand side by side. The collection arrangement is looked up by invoice id in
 * `central`; the rest is read from the invoice.
 */
import { memo } from 'react'
import { diaEMes } from '@/data/calendario/textos'
import { faturaEmAberto, faturaPrevista } from '@/data/empresa/faturas'
import { Selo } from '@/data/ui/avisos/Selo'
import { SeloDoPedido } from '../../aprovar/SeloDoPedido'
import { cobrancaPausada } from '../../cobrar/pausaDaCobranca'
import { faturaAConferir } from '../../emitir/auditoriaDoFaturamento'
import { SeloDaFatura } from '../../fatura/SeloDaFatura'
import type { Fatura } from '../../tipos'
import { estadoDaPromessa } from '../andamentoDaCobranca'
import type { Central } from '../useCentral'

type Props = { fatura: Fatura; central: Central }

/**
 * Joins the payment promise and the pause of collection in one badge.
 */
function ChipDaRegua({ fatura, central: { combinados, hoje } }: Props) {
  const combinado = combinados.get(fatura.id)
  // An invoice that is no longer open shows nothing here, even if an arrangement is still recorded
  // for it.
  if (!combinado || !faturaEmAberto(fatura)) return null
  const promessa = estadoDaPromessa(fatura, combinado, hoje)
  // Each part is dropped when it does not apply. A broken promise with a pause that has no end
  // gives "promessa quebrada · pausada"; a promise not broken shows its day instead.
  const texto = [
    promessa && `promessa ${promessa === 'quebrada' ? promessa : diaEMes(combinado.promessaPara)}`,
    cobrancaPausada(combinado, hoje) && (combinado.pausaAte ? `pausada até ${diaEMes(combinado.pausaAte)}` : 'pausada'),
  ]
    .filter(Boolean)
    .join(' · ')
  // Empty text draws nothing, so an arrangement with neither promise nor pause leaves no empty
  // badge.
  return (
    texto && (
      <Selo semPonto tom={promessa === 'quebrada' ? 'grave' : 'neutro'} title={combinado.observacao}>
        {texto}
      </Selo>
    )
  )
}

/**
 * Skips drawing again while both `fatura` and `central` keep their references.
 */
export const SelosDaFatura = memo(({ fatura, central }: Props) => {
  const { auditoria, agrupamento } = fatura
  // Stays undefined without an audit, and the badges that use it then have no tooltip.
  const achados = auditoria?.achados?.join('; ')
  return (
    <span className="flex flex-wrap items-center gap-1">
      <SeloDaFatura fatura={fatura} hoje={central.hoje} />
      <SeloDoPedido faturaId={fatura.id} pedidos={central.controles.pedidos} />
      {auditoria?.emTriagem && faturaPrevista(fatura) && (
        <Selo tom="atencao" title={achados}>
          em triagem
        </Selo>
      )}
      {agrupamento?.id && (
        <Selo semPonto title="Paga pela cobrança agrupada">
          {agrupamento.numero}
        </Selo>
      )}
      {faturaAConferir(fatura) && (
        <Selo tom="atencao" title={achados}>
          conferir
        </Selo>
      )}
      <ChipDaRegua fatura={fatura} central={central} />
    </span>
  )
})
