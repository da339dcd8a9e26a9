import { faturaPrevista } from '@/data/empresa/faturas'
import { Selo } from '@/data/ui/avisos/Selo'
import { SeloDaFatura } from '../../fatura/SeloDaFatura'
import type { Fatura } from '../../tipos'
import type { Central } from '../useCentral'

export function SelosDaFatura({ fatura, central }: { fatura: Fatura; central: Central }) {
  const { auditoria, agrupamento } = fatura
  const achados = auditoria?.achados?.join('; ')
  return (
    <span className="flex flex-wrap items-center gap-1">
      <SeloDaFatura fatura={fatura} hoje={central.hoje} />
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
      {auditoria?.alertaAutomatico && !fatura.auditoriaConferida && (
        <Selo tom="atencao" title={achados}>
          conferir
        </Selo>
      )}
    </span>
  )
}
