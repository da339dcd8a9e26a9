/*
 * Shows the fields that say how a launched rubrica is calculated, changing with the `jeito` chosen
 * in the form, next to a worked example. It keeps no state: each field reads from `form` and
 * reports its change through `mudar`, and the example is rebuilt from the same form on each
 * render, so it follows what is being typed.
 */
import type { ParametrosDoDp } from '@/cadastro/parametros'
import { hoje } from '@/data/calendario/fuso'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import type { ErrosPorCampo } from '@/data/ui/formulario/errosPorCampo'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { divisorDeHorasNaData } from '@/escalas/jornada/jornadaLegal'
import { normalizarParametrosHoraExtra } from '@/folha/adicionais/horaExtra'
import { exemploDoCalculo } from '../frasesDasRubricas'
import type { JeitoDaRubrica } from '../jeitoSugerido'
import { type FormularioDaRubrica, liberacaoDoFormulario } from './formulario'

interface Props {
  form: FormularioDaRubrica
  erros: ErrosPorCampo
  /**
   * Receives just the fields that changed; whoever holds the form must merge them with the rest.
   */
  mudar: (mudanca: Partial<FormularioDaRubrica>) => void
  dp: ParametrosDoDp
}

/**
 * In centavos, like the other amounts here: R$ 2.200,00.
 */
const SALARIO_DO_EXEMPLO = 2_200_00

/**
 * Used as placeholder text, so these lines are not saved unless someone types them. A `jeito`
 * without an entry leaves the box with no hint.
 */
const MOTIVOS_DE_EXEMPLO: Partial<Record<JeitoDaRubrica, string>> = {
  horas: 'plantão extra do dia 12\ncobertura de folga do colega',
  dias: 'viagem a serviço\ntreinamento fora da base',
  percentual: 'função de líder de equipe',
  informado: 'meta do mês atingida\nvenda fechada pela pessoa',
  fixo: 'ajuda de custo mensal',
}

/**
 * Builds the example from `liberacaoDoFormulario`, the form already converted into a release, and
 * renames two of its fields to what `exemploDoCalculo` expects.
 */
function exemplo(form: FormularioDaRubrica, dp: ParametrosDoDp): string {
  const { percentualPadrao, valorPadraoCentavos, ...calculo } = liberacaoDoFormulario(form)
  // The divisor of hours depends on the date, so the example uses the one in force today.
  const divisorHoras = divisorDeHorasNaData(normalizarParametrosHoraExtra(dp.horaExtra).divisorHoras, hoje())
  return exemploDoCalculo(
    { ...calculo, jeito: form.jeito, percentual: percentualPadrao, valorCentavos: valorPadraoCentavos },
    { salarioCentavos: SALARIO_DO_EXEMPLO, baseDaHoraCentavos: SALARIO_DO_EXEMPLO, divisorHoras },
  )
}

export function CamposDoCalculo({ form, erros, mudar, dp }: Props) {
  const { jeito } = form
  // The percentage stays as typed text in the form, which lets a half-typed number exist. Both
  // percentage fields show the same `modo` error, but only one of them is on screen at a time.
  const emPorcento = (campo: 'adicional' | 'percentual', rotulo: string, dica: string) => (
    <CampoForm label={rotulo} error={erros.modo} hint={dica}>
      <CampoTexto
        inputMode="decimal"
        autoComplete="off"
        className="max-w-40 text-right tabular-nums"
        value={form[campo]}
        aoMudar={texto => mudar({ [campo]: texto })}
      />
    </CampoForm>
  )
  // The error of the amount itself comes first; the `modo` one appears when there is none.
  const emReais = (campo: 'valorCentavos' | 'valorDoDiaCentavos', rotulo: string) => (
    <CampoForm label={rotulo} error={erros.valorPadraoCentavos || erros.modo} className="max-w-56">
      <CampoDinheiro valueCents={form[campo]} aoMudar={centavos => mudar({ [campo]: centavos })} />
    </CampoForm>
  )
  const deMarcar = (campo: 'diaFixo' | 'repete' | 'comMotivos', rotulo: string) => (
    <LinhaDeMarcar checked={form[campo]} aoMudar={marcado => mudar({ [campo]: marcado })}>
      {rotulo}
    </LinhaDeMarcar>
  )
  // The fields of another `jeito` disappear from the screen, but nothing here clears their values.
  // The value of the day depends on two conditions: `dias` chosen and `diaFixo` checked.
  return (
    <>
      {jeito === 'horas' && emPorcento('adicional', 'Adicional sobre a hora (%)', 'Em branco, vale a hora normal.')}
      {jeito === 'percentual' && emPorcento('percentual', 'Percentual do salário (%)', 'Dá para trocar ao lançar.')}
      {jeito === 'dias' && deMarcar('diaFixo', 'O dia tem valor fixo')}
      {jeito === 'dias' && form.diaFixo && emReais('valorDoDiaCentavos', 'Valor do dia')}
      {jeito === 'fixo' && emReais('valorCentavos', 'Valor de todo mês')}
      {jeito === 'informado' && emReais('valorCentavos', 'Valor sugerido (opcional)')}
      <Aviso gravidade="info">{exemplo(form, dp)}</Aviso>
      {jeito === 'informado' && deMarcar('repete', 'Repete todo mês, até alguém encerrar')}
      {deMarcar('comMotivos', 'Oferecer motivos prontos ao lançar')}
      {form.comMotivos && (
        <CampoForm label="Motivos prontos" error={erros.motivosPadrao} hint="Um por linha, até 12.">
          <CaixaDeTexto
            value={form.motivos}
            placeholder={MOTIVOS_DE_EXEMPLO[jeito]}
            aoMudar={motivos => mudar({ motivos })}
          />
        </CampoForm>
      )}
    </>
  )
}
