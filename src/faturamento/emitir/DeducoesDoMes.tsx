/*
 * Lets the user adjust, for a single invoice, the amounts deducted from the INSS base, and
 * previews the resulting tax. The parent owns the values: this component shows either the month's
 * own deductions or those worked out from the contract, and reports edits upward. The preview runs
 * the withholding calculation on a contract carrying the deductions shown, so the text follows
 * each edit.
 */
import { useFonteDaBase } from '@/data/base/SincronizadorDaBase'
import type { Dia } from '@/data/calendario/dias'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { inteiroPositivo } from '@/data/texto/numeros'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { GradeDoFormulario, LARGURA_ESTREITA, SubsecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { Botao } from '@/data/ui/pagina/Botao'
import { comDeducoesDoMes, deducoesDaNota } from '../retencoes/deducoes'
import { retencoesComALei } from '../retencoes/lei/compararComALei'
import { regraDoContrato } from '../retencoes/regra'
import type { DeducoesDaNota, RegraDeRetencao } from '../retencoes/tipos'
import type { Contrato, ItemDeRetencao } from '../tipos'

/**
 * Material must stay first: the form drops it by position when the contract rule does not provide
 * for it.
 */
const CAMPOS = [
  ['materialCentavos', 'Material e equipamento'],
  ['valeTransporteCentavos', 'Vale-transporte'],
  ['alimentacaoCentavos', 'Alimentação'],
] as const

/**
 * Monitoring contracts answer false even when their rule marks INSS as withheld, and so does a
 * contract with no rule.
 */
export function contratoComInssRetido(contrato: Contrato | null | undefined): boolean {
  const regra = regraDoContrato(contrato)
  return !!regra?.inssRetido && regra.familia !== 'monitoramento'
}

/**
 * Any percentage in the rule makes the suggestion depend on the invoice value, and the text says
 * so; fixed amounts get the shorter sentence.
 */
const deOndeVem = (regra: RegraDeRetencao) =>
  regra.materialDiscriminadoPct || regra.valeTransportePct || regra.alimentacaoPct
    ? 'Pelo contrato, sobre o valor desta nota. Troque se neste mês o valor for outro.'
    : 'Pelo contrato. Troque se neste mês o valor for outro.'

function textoDoInss(inss: ItemDeRetencao | undefined, bruto: number, deduz: boolean): string {
  if (!inss) return 'Sem INSS a reter nesta nota.'
  const { valorCentavos, baseCentavos } = inss
  // The subtraction is spelled out only when deductions were entered and lowered the base: R$
  // 10,000.00 with a base of R$ 7,000.00 shows "menos R$ 3.000,00".
  const conta =
    deduz && baseCentavos < bruto
      ? ` (valor da nota ${formatarCentavos(bruto)} menos ${formatarCentavos(bruto - baseCentavos)})`
      : ''
  return `INSS retido ${formatarCentavos(valorCentavos)} · base do INSS ${formatarCentavos(baseCentavos)}${conta}`
}

interface Props {
  contrato: Contrato | null | undefined
  brutoCentavos: number
  /** Nulo: valem as do contrato. */
  valor: DeducoesDaNota | null | undefined
  /**
   * Receives the complete set of deductions, not just the edited field; null drops the month's
   * values and returns to the contract's.
   */
  aoMudar: (deducoes: DeducoesDaNota | null) => void
  hoje: Dia
}

export function DeducoesDoMes({ contrato, brutoCentavos, valor, aoMudar, hoje }: Props) {
  // Must stay above the early return, since React needs the same hooks to run on every render.
  const baseLegal = useFonteDaBase()
  const regra = regraDoContrato(contrato)
  if (!contrato || !regra || !contratoComInssRetido(contrato)) return null
  const bruto = inteiroPositivo(brutoCentavos)
  // Only null or undefined falls back to the contract. A set of zeros is a choice for this month
  // and is kept.
  const deducoes = valor ?? deducoesDaNota(bruto, regra)
  const campos = CAMPOS.slice(regra.preveMaterial ? 0 : 1)
  // Adds up only the fields on screen, so a material amount that the rule does not provide for
  // cannot trigger the warning.
  const soma = campos.reduce((total, [campo]) => total + deducoes[campo], 0)
  // Equality already counts as too much: R$ 5,000.00 of deductions on a R$ 5,000.00 invoice raises
  // the warning. Requiring a positive sum keeps an invoice of zero with no deductions from raising
  // it.
  const passam = soma > 0 && soma >= bruto
  const { gravadas } = retencoesComALei(bruto, comDeducoesDoMes(contrato, deducoes), null, { emissao: hoje }, baseLegal)
  const inss = gravadas?.itens.find(({ id }) => id === 'inss')
  return (
    <SubsecaoDoFormulario
      titulo="Deduções da base do INSS nesta nota"
      descricao={
        valor ? 'Valores deste mês. O contrato continua com os dele para os próximos meses.' : deOndeVem(regra)
      }
      acoes={
        valor && (
          <Botao variante="fantasma" onClick={() => aoMudar(null)}>
            Voltar às do contrato
          </Botao>
        )
      }
    >
      <div className="space-y-3">
        <GradeDoFormulario minimo={LARGURA_ESTREITA}>
          {campos.map(([campo, rotulo]) => (
            <CampoForm key={campo} label={rotulo}>
              <CampoDinheiro
                valueCents={deducoes[campo]}
                error={passam}
                aoMudar={centavos => aoMudar({ ...deducoes, [campo]: centavos })}
              />
            </CampoForm>
          ))}
        </GradeDoFormulario>
        {passam && (
          <Aviso gravidade="impede" papel="alert">
            As deduções passam do valor da nota: nada é deduzido e o INSS sai sobre o valor cheio. Confira os valores.
          </Aviso>
        )}
        <p aria-live="polite" className="text-sm font-medium text-slate-800 tabular-nums">
          {textoDoInss(inss, bruto, soma > 0)}
        </p>
        <p className="text-xs text-slate-500">
          Só deduz o que estiver escrito na nota: a nota fiscal mostra cada dedução na descrição (IN RFB nº 2.110/2022,
          arts. 116, 117 e 120).
        </p>
      </div>
    </SubsecaoDoFormulario>
  )
}
