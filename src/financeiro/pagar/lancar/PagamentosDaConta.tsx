/*
 * Lists the approval, the payments and the discount of one expense as lines of text, in that
 * order. Payment data comes from pagamentosNoPeriodo, and the account nickname is looked up in
 * useContas by id.
 */
import { diaBr } from '@/data/calendario/textos'
import type { Despesa } from '@/data/lancamentos/despesa'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { BlocoDaJanela } from '@/data/ui/janelas/Janela'
import { useContas } from '../../contas/useContas'
import { pagamentosNoPeriodo } from '../../saldoDaDespesa'

export function PagamentosDaConta({ despesa }: { despesa: Despesa }) {
  const { contas } = useContas()
  // Missing parts become falsy values that the two filters remove: encargosCentavos of 0 leaves no
  // stray "0 de juros", and an unknown account leaves no dangling separator.
  const linhas = [
    despesa.aprovadoPor &&
      `Aprovada por ${despesa.aprovadoPor}${despesa.aprovadoEm ? ` em ${diaBr(despesa.aprovadoEm)}` : ''}`,
    ...pagamentosNoPeriodo(despesa).map(({ em, totalCentavos, encargosCentavos, contaBancariaId }) =>
      [
        `${formatarCentavos(totalCentavos)} pagos em ${diaBr(em)}`,
        encargosCentavos && `${formatarCentavos(encargosCentavos)} de juros e multa`,
        contas.find(({ id }) => id === contaBancariaId)?.apelido,
      ]
        .filter(Boolean)
        .join(' · '),
    ),
    !!despesa.descontoCentavos && `${formatarCentavos(despesa.descontoCentavos)} de desconto`,
  ].filter(Boolean)
  // With no line to show, the titled block is not drawn at all.
  if (!linhas.length) return null
  return (
    <BlocoDaJanela titulo="Aprovação e pagamentos">
      {linhas.map((linha, i) => (
        <p key={i}>{linha}</p>
      ))}
    </BlocoDaJanela>
  )
}
