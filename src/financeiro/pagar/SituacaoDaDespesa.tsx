/*
 * Shows the situation of a bill as a badge and, below it, the bank file it was sent in, for as
 * long as that still matters. Label and tone come from situacaoDaDespesa, which depends on the day
 * given.
 */
import type { Dia } from '@/data/calendario/dias'
import { type Despesa, estaEmRemessa } from '@/data/lancamentos/despesa'
import { Selo } from '@/data/ui/avisos/Selo'
import { situacaoDaDespesa } from './rotuloDaSituacao'

export function SituacaoDaDespesa({ despesa, hoje }: { despesa: Despesa; hoje: Dia }) {
  const { rotulo, tom, esmaecida } = situacaoDaDespesa(despesa, hoje)
  // A marca fica guardada, mas quem já saiu no extrato não espera mais o banco.
  const saiuNoExtrato = despesa.status === 'Pago' && !!despesa.conciliacao
  // A paid bill with conciliacao hides the file; one paid without it still shows the file.
  const remessa = estaEmRemessa(despesa) && !saiuNoExtrato ? despesa.remessa : undefined
  return (
    <>
      <Selo tom={tom} discreto={esmaecida}>
        {rotulo}
      </Selo>
      {remessa && (
        <span title={`Arquivo ${remessa.arquivo} · etiqueta ${remessa.etiqueta}`} className="block text-xs sm:max-w-32">
          <span className="block font-medium text-sky-800">em remessa</span>
          <span className="block truncate text-slate-600">{remessa.arquivo}</span>
        </span>
      )}
    </>
  )
}
