/*
 * Shows how the measurement gets from its calculated value to the amount to receive, then either
 * links to the invoice or lists what to know before issuing it. The figures come ready from
 * cobertura and from the invoice preview in fatura. That preview carries a corpo or a bloqueio:
 * without a corpo the withholding lines vanish, and a bloqueio is shown as the reason.
 */
import { Link } from 'react-router'
import { hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { comInicialMaiuscula } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { Valores } from '@/data/ui/pagina/Valores'
import { AvisoDaRegraDeRetencao } from '../../contratos/AvisoDaRegraDeRetencao'
import { avisoDoValorAceito } from '../../contratos/valoresAceitos'
import { textoDasDeducoesDoInss } from '../../retencoes/deducoes'
import { regraDoContrato } from '../../retencoes/regra'
import { resumoDaCobertura } from '../coberturaDosPostos'
import { abatido, linhasDaMedicao } from '../linhasDaMedicao'
import type { PropsDaSecao } from './useEdicaoDaMedicao'

export function SecaoDosValores({ edicao }: PropsDaSecao) {
  const { medicao, cobertura, contrato, fatura, vencimento, aberta, avisaDaRegra } = edicao
  // corpo is missing when the preview failed or no contract is chosen yet; the empty object keeps
  // the destructuring from throwing, and the uses below accept undefined.
  const { retencoes } = fatura.corpo ?? {}
  // ISO dates compare correctly as text. A due date equal to today is not overdue: '2025-03-10'
  // passes on that day and counts as overdue from '2025-03-11'.
  const nasceVencida = !!vencimento && vencimento < hoje()
  const deducoes = textoDasDeducoesDoInss(retencoes)
  // Compares with the gross amount, not liquidoCentavos.
  const doAceito = contrato && avisoDoValorAceito(contrato, medicao.competencia, cobertura.brutoCentavos)
  // The amount to receive gets a value only when something was withheld. congeladoCentavos is null
  // while the measurement is open, and afterwards carries the withheld total of the preview.
  return (
    <SecaoDoFormulario id="valores" titulo="Valores" descricao={resumoDaCobertura(cobertura)}>
      <div className="space-y-3 text-sm">
        <Valores
          linhas={[
            ...linhasDaMedicao(cobertura),
            ...(retencoes?.itens ?? []).map(
              ({ rotulo, valorCentavos }) => [rotulo, valorCentavos > 0 && abatido(valorCentavos)] as const,
            ),
            ['A receber', !!retencoes?.totalRetidoCentavos && formatarCentavos(retencoes.liquidoCentavos), true],
          ]}
        />
        {deducoes && <p className="text-slate-600">{deducoes}</p>}
        {fatura.bloqueio && <Aviso gravidade="impede">{fatura.bloqueio}</Aviso>}
        {medicao.faturaGeradaId ? (
          <Link
            className="font-medium text-marca-700 underline"
            to={`/app/faturamento-faturas?fatura=${medicao.faturaGeradaId}`}
          >
            Abrir a fatura
          </Link>
        ) : (
          <>
            {vencimento && <p className="text-slate-600">Vencimento previsto: {diaBr(vencimento)}.</p>}
            {nasceVencida && (
              <Aviso>
                A fatura já nasce vencida: para lhe dar outro vencimento, emita-a em Faturamento → A faturar.
              </Aviso>
            )}
            {doAceito && <Aviso>{comInicialMaiuscula(doAceito)}.</Aviso>}
            {!!medicao.faturasCanceladas?.length && <Aviso>A fatura anterior desta medição foi cancelada.</Aviso>}
            {avisaDaRegra && (
              <AvisoDaRegraDeRetencao
                brutoCentavos={cobertura.liquidoCentavos}
                cfg={regraDoContrato(contrato)}
                datas={{ vencimento }}
                congeladoCentavos={aberta ? null : retencoes?.totalRetidoCentavos}
              />
            )}
          </>
        )}
      </div>
    </SecaoDoFormulario>
  )
}
