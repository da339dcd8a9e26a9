/*
 * Draws the blocks for night work, overtime, hazard pay and the family allowance. They follow one
 * pattern: a reader from the payroll rules turns the draft, which may have gaps, into complete
 * values to show, and an edit goes back through mudar under the name of its group. Hazard pay and
 * the family allowance also read the legal tables for the current month, since a blank amount
 * there means that the law's value applies. Number and hour fields check their own limits, so an
 * out-of-range text does not reach the draft.
 */
import { SEMPRE } from '@nuvem/comum/anteriores'
import { useState } from 'react'
import { competenciaAtual } from '@/beneficios/perfis/perfis'
import { useFonteDaBase } from '@/data/base/SincronizadorDaBase'
import { mesBr } from '@/data/calendario/textos'
import { desdeQuandoVale } from '@/data/passado/passado'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { percentualEmTexto } from '@/data/texto/numeros'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { LinhaDeMarcar, NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { GradeDoFormulario, LARGURA_ESTREITA } from '@/data/ui/formulario/secoes'
import { listaDasOpcoes } from '@/data/ui/listas/opcoes'
import { horarioDosMinutos } from '@/escalas/jornada/horas'
import { PERICULOSIDADE_MINIMA_PCT, parametrosDeRisco } from '../../adicionais/adicionaisDeRisco'
import { normalizarParametrosNoturno, PERCENTUAL_MINIMO_NOTURNO } from '../../adicionais/adicionalNoturno'
import { normalizarParametrosHoraExtra, PERCENTUAL_MINIMO_HORA_EXTRA } from '../../adicionais/horaExtra'
import { avisoDaTabelaDoSalarioFamilia, tabelaDoSalarioFamilia } from '../../familia/salarioFamilia'
import { avisoDoSalarioMinimo, salarioMinimoDaCompetencia } from '../../tabelas/salarioMinimo'
import { BlocoDosParametros, type DobraDoBloco } from './BlocoDosParametros'
import { EscolhaDoParametro, HoraDoParametro, NumeroDoParametro } from './campos'
import { BASES_DA_INSALUBRIDADE, QUANTOS_ADICIONAIS } from './opcoesDoRisco'
import type { PropsDaAba } from './useRascunhoDosParametros'

type Props = PropsDaAba & DobraDoBloco

/**
 * Shared by the night and overtime blocks, but each stores its own divisorHoras, so changing one
 * leaves the other as it was. A value outside 100 to 300 is refused by the field.
 */
const Divisor = (props: { valor: number; aoMudar: (divisorHoras: number) => void }) => (
  <NumeroDoParametro
    {...props}
    rotulo="Divisor de horas"
    dica="220 na semana de 44 horas. Quem trabalha até 30 tem o das suas."
    de={100}
    ate={300}
  />
)

/**
 * The limits make the night cross midnight: it starts between 1080 minutes (18:00) and 1439
 * (23:59) and ends between 0 (00:00) and 600 (10:00). The end is thus always a smaller number than
 * the start, and code comparing the two has to allow for it.
 */
export function BlocoDoNoturno({ form, mudar, ...dobra }: Props) {
  // The fields show the normalised values, while an edit sends just the one that changed. Defaults
  // are therefore seen on screen without being written to the draft.
  const { percentual, inicioMin, fimMin, horaReduzida, divisorHoras } = normalizarParametrosNoturno(form.noturno)
  return (
    <BlocoDosParametros
      {...dobra}
      titulo="Adicional noturno"
      ajuda="Pago sobre as horas batidas dentro da faixa noturna (CLT art. 73). A convenção pode dar mais, nunca menos."
      resumo={`${percentualEmTexto(percentual)}, das ${horarioDosMinutos(inicioMin)} às ${horarioDosMinutos(fimMin)}`}
    >
      <GradeDoFormulario minimo={LARGURA_ESTREITA}>
        <NumeroDoParametro
          rotulo="Adicional (%)"
          valor={percentual}
          de={PERCENTUAL_MINIMO_NOTURNO}
          ate={100}
          casas={2}
          aoMudar={percentual => mudar({ noturno: { percentual } })}
        />
        <HoraDoParametro
          rotulo="A noite começa às"
          valor={inicioMin}
          de={18 * 60}
          ate={23 * 60 + 59}
          aoMudar={inicioMin => mudar({ noturno: { inicioMin } })}
        />
        <HoraDoParametro
          rotulo="E termina às"
          valor={fimMin}
          de={0}
          ate={10 * 60}
          aoMudar={fimMin => mudar({ noturno: { fimMin } })}
        />
        <Divisor valor={divisorHoras} aoMudar={divisorHoras => mudar({ noturno: { divisorHoras } })} />
      </GradeDoFormulario>
      <LinhaDeMarcar
        checked={horaReduzida}
        aoMudar={horaReduzida => mudar({ noturno: { horaReduzida } })}
        detalhe="Cada 52min30 do relógio valem uma hora (art. 73, § 1º)."
      >
        Hora noturna reduzida
      </LinhaDeMarcar>
    </BlocoDosParametros>
  )
}

/**
 * The lower limit of the Sunday and holiday percentage is the current weekday one, not a constant:
 * with 60 for weekdays, that field accepts from 60 to 300 and refuses 50. The limit moves as soon
 * as the weekday field accepts another number.
 */
export function BlocoDaHoraExtra({ form, mudar, ...dobra }: Props) {
  const extra = normalizarParametrosHoraExtra(form.horaExtra)
  const { percentualComum, percentualDomingoFeriado } = extra
  return (
    <BlocoDosParametros
      {...dobra}
      titulo="Hora extra"
      ajuda="O que passa da jornada do dia, pago sobre o salário com os adicionais de risco."
      resumo={`${percentualEmTexto(percentualComum)}; ${percentualEmTexto(percentualDomingoFeriado)} em domingo e feriado`}
    >
      <GradeDoFormulario minimo={LARGURA_ESTREITA}>
        <NumeroDoParametro
          rotulo="Dia comum (%)"
          valor={percentualComum}
          de={PERCENTUAL_MINIMO_HORA_EXTRA}
          ate={300}
          casas={2}
          aoMudar={percentualComum => mudar({ horaExtra: { percentualComum } })}
        />
        <NumeroDoParametro
          rotulo="Domingo e feriado (%)"
          valor={percentualDomingoFeriado}
          de={percentualComum}
          ate={300}
          casas={2}
          aoMudar={percentualDomingoFeriado => mudar({ horaExtra: { percentualDomingoFeriado } })}
        />
        <Divisor valor={extra.divisorHoras} aoMudar={divisorHoras => mudar({ horaExtra: { divisorHoras } })} />
      </GradeDoFormulario>
      <div>
        <LinhaDeMarcar
          checked={extra.pagarDsr}
          aoMudar={pagarDsr => mudar({ horaExtra: { pagarDsr } })}
          detalhe="As extras refletem nos domingos e feriados do mês (Súmula 172 do TST)."
        >
          Pagar o DSR sobre as horas extras
        </LinhaDeMarcar>
        <LinhaDeMarcar
          checked={extra.regra12x36}
          aoMudar={regra12x36 => mudar({ horaExtra: { regra12x36 } })}
          detalhe="O descanso de 36 horas já compensa esses dias (art. 59-A, parágrafo único)."
        >
          No 12x36, a extra de domingo e feriado é paga como a comum
        </LinhaDeMarcar>
      </div>
    </BlocoDosParametros>
  )
}

/**
 * The keys are the names of the fields inside risco as well as the source of ValorDoRisco, so one
 * key gives CampoDoValor its label, the value to show and the place to write it.
 */
const VALORES_DO_RISCO = {
  salarioMinimoCentavos: 'Salário mínimo',
  salarioMinimoEstadualCentavos: 'Salário mínimo estadual',
  baseInsalubridadeFixaCentavos: 'Valor da base',
}
type ValorDoRisco = keyof typeof VALORES_DO_RISCO

/**
 * Partial because a base may need no typed amount. 'piso-categoria' has no entry, so the lookup
 * gives undefined and no amount field is drawn for it.
 */
const VALOR_DA_BASE: Partial<Record<keyof typeof BASES_DA_INSALUBRIDADE, ValorDoRisco>> = {
  'minimo-nacional': 'salarioMinimoCentavos',
  'minimo-estadual': 'salarioMinimoEstadualCentavos',
  'valor-fixo': 'baseInsalubridadeFixaCentavos',
}

/**
 * Draws one amount and tells from when it holds. The fixed base gets no hint. The other two say
 * either that the month will be asked when saving or, if desdeQuandoVale finds a start, which
 * month that was. The law's value is mentioned for the national minimum alone, and only when the
 * table has one, since daLei at zero means there is nothing to fall back on.
 */
function CampoDoValor({ campo, daLei, form, mudar }: PropsDaAba & { campo: ValorDoRisco; daLei: number }) {
  const desde = desdeQuandoVale(form, `risco.${campo}`)
  return (
    <CampoForm
      label={VALORES_DO_RISCO[campo]}
      hint={
        campo !== 'baseInsalubridadeFixaCentavos' && (
          <>
            {campo === 'salarioMinimoCentavos' &&
              daLei > 0 &&
              `Em branco, vale o da lei em cada mês: hoje, ${formatarCentavos(daLei)}. `}
            {desde === SEMPRE ? 'Digitado, vale desde o mês que disser ao salvar.' : `Vale desde ${mesBr(desde)}.`}
          </>
        )
      }
    >
      <CampoDinheiro valueCents={form.risco?.[campo]} aoMudar={centavos => mudar({ risco: { [campo]: centavos } })} />
    </CampoForm>
  )
}

/**
 * Reads the setting twice on purpose. The summary and the percentage use risco, already completed
 * by parametrosDeRisco, while the base selector uses the raw form.risco, so that a base nobody has
 * chosen appears as not chosen instead of as the default. That blank option exists only until the
 * setting is configured, and picking it changes nothing, as the handler ignores an empty id.
 */
export function BlocoDoRisco({ form, mudar, ...dobra }: Props) {
  const mes = competenciaAtual()
  const baseLegal = useFonteDaBase()
  const risco = parametrosDeRisco(form.risco, mes, baseLegal)
  const daLei = salarioMinimoDaCompetencia(mes, baseLegal)
  // Zero, null and an absent value all count as not typed. The state after it keeps the answer of
  // the first render: with 160000 cents at opening, clearing the field to 0 turns digitado false
  // but digitadoAoAbrir stays true until the block is mounted again.
  const digitado = !!form.risco?.salarioMinimoCentavos
  // Sem ele, o campo sumiria debaixo de quem o apaga para escrever outro valor.
  const [digitadoAoAbrir] = useState(digitado)
  // May be undefined, and then the base brings no field. The next condition first rules out the
  // national minimum as base, or the same field would be drawn twice. After that, with
  // 'piso-categoria', a month without a legal value shows the field, and a month with one hides it
  // unless an amount is, or was at opening, typed.
  const valorDaBase = VALOR_DA_BASE[risco.baseInsalubridade]
  // O checkup manda preenchê-lo, ou apagá-lo, seja qual for a base.
  const tambemOMinimo = valorDaBase !== 'salarioMinimoCentavos' && (!daLei || digitado || digitadoAoAbrir)
  return (
    <BlocoDosParametros
      {...dobra}
      titulo="Insalubridade e periculosidade"
      ajuda="Quem recebe, e em que grau, está na ficha da pessoa ou no laudo do posto. Aqui fica sobre o que se calcula."
      resumo={`${BASES_DA_INSALUBRIDADE[risco.baseInsalubridade]}; periculosidade de ${percentualEmTexto(risco.percentualPericulosidade)}`}
    >
      <GradeDoFormulario>
        <EscolhaDoParametro
          rotulo="Base da insalubridade"
          dica={!risco.configurado && 'Até a empresa escolher, vale o mínimo nacional.'}
          opcoes={[
            ...(risco.configurado ? [] : [{ id: '' as const, nome: 'Ainda não escolhida' }]),
            ...listaDasOpcoes(BASES_DA_INSALUBRIDADE),
          ]}
          valor={form.risco?.baseInsalubridade ?? ''}
          aoMudar={base => base && mudar({ risco: { baseInsalubridade: base } })}
        />
        {valorDaBase && <CampoDoValor campo={valorDaBase} daLei={daLei} form={form} mudar={mudar} />}
        {tambemOMinimo && <CampoDoValor campo="salarioMinimoCentavos" daLei={daLei} form={form} mudar={mudar} />}
      </GradeDoFormulario>
      {!risco.salarioMinimoCentavos && (
        <NotaDoFormulario tom="atencao">{avisoDoSalarioMinimo(mes, baseLegal)}</NotaDoFormulario>
      )}
      <GradeDoFormulario>
        <NumeroDoParametro
          rotulo="Periculosidade (%)"
          dica="Sobre o salário, sem outras parcelas (art. 193, § 1º)."
          valor={risco.percentualPericulosidade}
          de={PERICULOSIDADE_MINIMA_PCT}
          ate={100}
          casas={2}
          aoMudar={percentualPericulosidade => mudar({ risco: { percentualPericulosidade } })}
        />
        <EscolhaDoParametro
          rotulo="Quem tem direito aos dois"
          opcoes={QUANTOS_ADICIONAIS}
          valor={risco.cumulacao}
          aoMudar={cumulacao => mudar({ risco: { cumulacao } })}
        />
      </GradeDoFormulario>
    </BlocoDosParametros>
  )
}

/**
 * The ceiling and the quota work as a pair: an edit to either sends the whole faixa, so the draft
 * receives both numbers together, with 0 for the one still blank.
 */
export function BlocoDoSalarioFamilia({ form, mudar, ...dobra }: Props) {
  const mes = competenciaAtual()
  const baseLegal = useFonteDaBase()
  const daLei = tabelaDoSalarioFamilia(mes, baseLegal)
  // The zeros come first so that what the draft has replaces them, and a missing group or field
  // reads as 0, meaning blank.
  const faixa = { tetoCentavos: 0, cotaCentavos: 0, ...form.salarioFamilia }
  // Half a pair does not count. With a ceiling of 190000 cents and a quota of 0 this is false, and
  // the summary goes on showing both numbers of the legal table rather than mixing the two
  // sources.
  const digitada = faixa.tetoCentavos > 0 && faixa.cotaCentavos > 0
  // Gets faixa even when it is incomplete, unlike the summary, which has already fallen back to
  // the legal table by then.
  const aviso = avisoDaTabelaDoSalarioFamilia(mes, faixa, baseLegal)
  const vale = digitada ? faixa : daLei
  return (
    <BlocoDosParametros
      {...dobra}
      titulo="Salário-família"
      ajuda="Em branco, vale a portaria de cada ano. Preencha os dois só enquanto a do ano não está no sistema: valem desde o mês que disser ao salvar."
      resumo={`${formatarCentavos(vale.cotaCentavos)} por filho, até ${formatarCentavos(vale.tetoCentavos)} de remuneração`}
    >
      <GradeDoFormulario>
        {(['tetoCentavos', 'cotaCentavos'] as const).map(campo => (
          <CampoForm
            key={campo}
            label={campo === 'tetoCentavos' ? 'Teto da remuneração' : 'Cota por filho'}
            hint={`Na portaria de ${daLei.vigenteDe.slice(0, 4)}: ${formatarCentavos(daLei[campo])}.`}
          >
            <CampoDinheiro
              valueCents={faixa[campo]}
              aoMudar={centavos => mudar({ salarioFamilia: { ...faixa, [campo]: centavos } })}
            />
          </CampoForm>
        ))}
      </GradeDoFormulario>
      {aviso && <NotaDoFormulario tom="atencao">{aviso}</NotaDoFormulario>}
    </BlocoDosParametros>
  )
}
