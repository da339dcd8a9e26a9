/*
 * Two groups of fields for the convention window: dates and registration, then adjustments and
 * benefits. Neither keeps state: values come from `form`, messages from `erros`, and each edit
 * goes back through `mudar` as a partial form. The optional benefits are objects or null, and
 * their checkboxes switch between the two, so the fields below exist only while there is an object
 * to edit.
 */
import type { FeriadoNo12x36 } from '@/convencoes/instrumentos'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoHora } from '@/data/ui/formulario/CampoHora'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import type { ErrosPorCampo } from '@/data/ui/formulario/errosPorCampo'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { type FormularioDaConvencao, fimDaAnterior, NOTURNO_DE_SEMPRE } from './formulario'

const REGISTROS: Record<FormularioDaConvencao['situacaoRegistro'], string> = {
  registrada: 'Registrada',
  assinada: 'Assinada, por registrar',
}
/**
 * Two ways of paying the holiday. A convention that does not deal with it is the empty choice of
 * the selection, "Não trata", not a third key here.
 */
const FERIADOS: Record<FeriadoNo12x36, string> = {
  'como-dia-comum': 'Extra de dia comum',
  'como-feriado': 'Extra de feriado',
}
/**
 * Two-digit text from "01" to "12", the format the form keeps: a base date in March is "03", and a
 * bare "3" would match no option.
 */
const MESES = Array.from({ length: 12 }, (_, i) => String(i + 1).padStart(2, '0'))

interface Props {
  form: FormularioDaConvencao
  /**
   * Receives just the fields that changed. It merges one level deep, so a nested object must be
   * sent complete.
   */
  mudar: (campos: Partial<FormularioDaConvencao>) => void
  erros: ErrosPorCampo
}

/**
 * The start date carries two errors: its own and, if that one is absent, the one from `encerra`,
 * the previous validity that this one brings to an end. Both are solved by changing this date. The
 * hint appears when the previous one will really be shortened: if it runs to 2027-02-28, a start
 * on 2027-01-01 ends it on 2026-12-31, while a start on 2027-03-01 changes nothing and shows no
 * hint.
 */
export const VigenciaERegistro = ({ form, mudar, erros }: Props) => (
  <GradeDoFormulario minimo="11rem">
    <CampoForm
      label="Começa em"
      required
      error={erros.vigenteDe || erros.encerra}
      hint={form.encerra && fimDaAnterior(form.encerra, form.vigenteDe) && 'A vigência anterior acaba na véspera.'}
    >
      <CampoData value={form.vigenteDe} aoMudar={vigenteDe => mudar({ vigenteDe })} />
    </CampoForm>
    <CampoForm label="Acaba em" error={erros.vigenteAte}>
      <CampoData value={form.vigenteAte} aoMudar={vigenteAte => mudar({ vigenteAte })} />
    </CampoForm>
    <CampoForm label="O piso vale até" hint="Se acaba antes da convenção.">
      <CampoData value={form.pisoValeAte} aoMudar={pisoValeAte => mudar({ pisoValeAte })} />
    </CampoForm>
    <CampoForm label="Mês da data-base">
      <Selecao
        ordenar={false}
        value={form.dataBaseMes}
        opcoes={MESES}
        aoEscolher={dataBaseMes => mudar({ dataBaseMes })}
      />
    </CampoForm>
    <CampoForm label="Registro">
      <Selecao
        ordenar={false}
        value={form.situacaoRegistro}
        opcoes={REGISTROS}
        aoEscolher={situacaoRegistro => mudar({ situacaoRegistro })}
      />
    </CampoForm>
    <CampoForm label="Número no Mediador" error={erros.registroMediador}>
      <CampoTexto value={form.registroMediador} aoMudar={registroMediador => mudar({ registroMediador })} />
    </CampoForm>
    <CampoForm label="Endereço onde está publicada" error={erros.fonteUrl} className="col-span-full">
      <CampoTexto type="url" placeholder="https://" value={form.fonteUrl} aoMudar={fonteUrl => mudar({ fonteUrl })} />
    </CampoForm>
  </GradeDoFormulario>
)

/**
 * Percentages and hours stay as typed text, such as "5,5", because converting on each keystroke
 * would lose a half-written number. Money is held in whole cents.
 */
export function AdicionaisEBeneficios({ form, mudar, erros }: Props) {
  // Null means that the convention does not grant the benefit, which is different from granting it
  // with a value of zero or a blank percentage.
  const { alimentacao, noturno } = form
  // Ticking food allowance starts it at zero cents with a blank discount; ticking night work
  // starts from the usual values in `NOTURNO_DE_SEMPRE`. Unticking writes null, so what had been
  // typed is gone and ticking again brings back the initial values. The edits below spread the
  // current object into a new one: this keeps the sibling fields through the shallow merge, and
  // for night work it also keeps the shared constant unchanged. The error about the night hours is
  // shown beside the first of the two.
  return (
    <>
      <GradeDoFormulario minimo="11rem">
        <CampoForm label="Reajuste (%)" error={erros.reajustePct}>
          <CampoTexto inputMode="decimal" value={form.reajustePct} aoMudar={reajustePct => mudar({ reajustePct })} />
        </CampoForm>
        <CampoForm label="Horas por mês no 12x36" hint="O divisor da hora." error={erros.divisorDo12x36}>
          <CampoTexto
            inputMode="decimal"
            value={form.divisorDo12x36}
            aoMudar={divisorDo12x36 => mudar({ divisorDo12x36 })}
          />
        </CampoForm>
        <CampoForm label="Feriado no 12x36">
          <Selecao
            vazio="Não trata"
            value={form.feriadoNo12x36}
            opcoes={FERIADOS}
            aoEscolher={feriadoNo12x36 => mudar({ feriadoNo12x36 })}
          />
        </CampoForm>
      </GradeDoFormulario>
      <LinhaDeMarcar
        checked={alimentacao !== null}
        aoMudar={tem => mudar({ alimentacao: tem ? { centavosPorDia: 0, descontoPct: '' } : null })}
      >
        Auxílio alimentação
      </LinhaDeMarcar>
      {alimentacao && (
        <GradeDoFormulario minimo="11rem">
          <CampoForm label="Por dia" error={erros.alimentacao}>
            <CampoDinheiro
              valueCents={alimentacao.centavosPorDia}
              aoMudar={centavosPorDia => mudar({ alimentacao: { ...alimentacao, centavosPorDia } })}
            />
          </CampoForm>
          <CampoForm label="Desconto (%)" error={erros.descontoPct}>
            <CampoTexto
              inputMode="decimal"
              value={alimentacao.descontoPct}
              aoMudar={descontoPct => mudar({ alimentacao: { ...alimentacao, descontoPct } })}
            />
          </CampoForm>
        </GradeDoFormulario>
      )}
      <LinhaDeMarcar
        checked={noturno !== null}
        aoMudar={tem => mudar({ noturno: tem ? NOTURNO_DE_SEMPRE : null })}
        detalhe="Com a hora noturna de 52 minutos e 30 segundos."
      >
        Adicional noturno
      </LinhaDeMarcar>
      {noturno && (
        <GradeDoFormulario minimo="9rem">
          <CampoForm label="Percentual" error={erros.noturno}>
            <CampoTexto
              inputMode="decimal"
              value={noturno.percentual}
              aoMudar={percentual => mudar({ noturno: { ...noturno, percentual } })}
            />
          </CampoForm>
          <CampoForm label="Das" error={erros.horasDoNoturno}>
            <CampoHora value={noturno.inicio} aoMudar={inicio => mudar({ noturno: { ...noturno, inicio } })} />
          </CampoForm>
          <CampoForm label="Às">
            <CampoHora value={noturno.fim} aoMudar={fim => mudar({ noturno: { ...noturno, fim } })} />
          </CampoForm>
        </GradeDoFormulario>
      )}
    </>
  )
}
