/*
 * Holds the main fields of an absence entry and, separately, the questions that decide how its
 * days count towards those paid by the company. Both parts are controlled by the parent: they read
 * the Lancamento and send partial changes through mudar. The chosen reason drives the layout,
 * deciding whether a licence type, an end date, hours, a certificate date or a CAT date is asked
 * for. The second part renders nothing unless the entry counts for that limit, and its total comes
 * from an afastamento already worked out by the caller.
 */
import { diaBr } from '@/data/calendario/textos'
import { pluralizar } from '@/data/texto/basico'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoHora } from '@/data/ui/formulario/CampoHora'
import type { ErrosPorCampo } from '@/data/ui/formulario/errosPorCampo'
import { LinhaDeMarcar, NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { CAMPO_INTEIRO, GradeDoFormulario } from '@/data/ui/formulario/secoes'
import {
  GRUPOS_DE_MOTIVOS,
  MOTIVO_DO_ACIDENTE,
  MOTIVOS_DE_AUSENCIA,
  type MotivoDeAusencia,
  motivoDaAusencia,
  TIPOS_DE_LICENCA,
  tipoDeLicenca,
} from '@/escalas/jornada/motivosDeAusencia'
import { DIAS_PAGOS_PELA_EMPRESA_NO_AFASTAMENTO as DIAS_DA_EMPRESA } from '@/folha/salario/diasDaEmpresa'
import { diasContadosAte, type FatoDeAfastamento } from '@/folha/salario/fatosDeAfastamento'
import { ACIDENTES_DE_TRANSITO } from '../atestado'
import { contaNos15Dias, ehDeHoras, type Lancamento, motivoDeZerar } from './lancamento'

interface Props {
  form: Lancamento
  mudar: (mudanca: Partial<Lancamento>) => void
}

/**
 * Builds the hint from the parts that exist and joins them with spaces; filter(Boolean) drops the
 * missing ones so no gaps or stray text remain. A reason with status Falta, a limit of 3 days and
 * a contagem, but no help or legal basis, gives "Desconta. Até 3 dias seguidos."
 */
const dicaDoMotivo = ({ status, limite, baseLegal, ajuda }: MotivoDeAusencia) =>
  [
    status === 'Falta' ? 'Desconta.' : 'Não desconta.',
    limite?.dias && `Até ${pluralizar(limite.dias, 'dia', 'dias')}${limite.contagem ? ' seguidos' : ''}.`,
    ajuda,
    baseLegal && `(${baseLegal})`,
  ]
    .filter(Boolean)
    .join(' ')

export function CamposDoLancamento({ form, erros, mudar }: Props & { erros: ErrosPorCampo }) {
  // Null until a reason is chosen, which is why later reads use optional chaining; with no reason
  // yet, neither the hint nor the certificate date appears.
  const motivo = form.motivo ? motivoDaAusencia(form.motivo) : null
  // A licence gets its hint from the chosen type in the second select, so the general hint of the
  // reason is held back for it.
  const ehLicenca = form.motivo === 'licenca'
  // An entry in hours covers a single day: the first date is relabelled "Dia", the last day
  // disappears and start and end times take its place. Otherwise the last day may stay empty,
  // meaning either one day only or, when the reason zeroes the schedule, an end not yet known.
  const deHoras = ehDeHoras(form)
  // Only the first day is marked as required. The others still show an error if erros has one
  // under their key.
  const data = (campo: 'de' | 'ate' | 'emitidoEm' | 'catEmitidaEm', label: string, hint?: string) => (
    <CampoForm label={label} required={campo === 'de'} error={erros[campo]} hint={hint}>
      <CampoData value={form[campo]} aoMudar={dia => mudar({ [campo]: dia })} />
    </CampoForm>
  )
  // Both times are marked as required because these fields are rendered only for an entry in
  // hours.
  const hora = (campo: 'horaInicio' | 'horaFim', label: string) => (
    <CampoForm label={label} required error={erros[campo]}>
      <CampoHora value={form[campo]} aoMudar={escrita => mudar({ [campo]: escrita })} />
    </CampoForm>
  )
  return (
    <GradeDoFormulario minimo="10rem">
      <CampoForm
        label="Motivo"
        required
        error={erros.motivo}
        className={CAMPO_INTEIRO}
        hint={motivo && !ehLicenca && dicaDoMotivo(motivo)}
      >
        <Selecao ordenar={false} value={form.motivo} aoEscolher={motivo => mudar({ motivo })}>
          <option value="">Escolha o motivo</option>
          {Object.entries(GRUPOS_DE_MOTIVOS).map(([grupo, rotulo]) => (
            <optgroup key={grupo} label={rotulo}>
              {MOTIVOS_DE_AUSENCIA.filter(um => um.grupo === grupo).map(({ id, rotulo: motivo }) => (
                <option key={id} value={id}>
                  {motivo}
                </option>
              ))}
            </optgroup>
          ))}
        </Selecao>
      </CampoForm>
      {ehLicenca && (
        <CampoForm
          label="Tipo de licença"
          required
          error={erros.tipoDeLicenca}
          className={CAMPO_INTEIRO}
          hint={tipoDeLicenca(form.tipoDeLicenca)?.ajuda}
        >
          <Selecao
            ordenar={false}
            value={form.tipoDeLicenca}
            aoEscolher={tipoDeLicenca => mudar({ tipoDeLicenca })}
            vazio="Escolha o tipo"
            opcoes={TIPOS_DE_LICENCA}
          />
        </CampoForm>
      )}
      {data('de', deHoras ? 'Dia' : 'Primeiro dia')}
      {!deHoras &&
        data('ate', 'Último dia', motivoDeZerar(form) ? 'Vazio enquanto não se sabe.' : 'Vazio, é um dia só.')}
      {deHoras && hora('horaInicio', 'Das')}
      {deHoras && hora('horaFim', 'Até as')}
      {motivo?.atestado && data('emitidoEm', 'Emissão do papel')}
      {form.motivo === MOTIVO_DO_ACIDENTE && data('catEmitidaEm', 'CAT emitida em')}
      {!motivoDeZerar(form) && (
        <div className={`${CAMPO_INTEIRO} flex flex-wrap gap-x-6`}>
          {!motivo?.soDeHoras && (
            <LinhaDeMarcar checked={form.parcial} aoMudar={parcial => mudar({ parcial })}>
              Só uma parte do dia
            </LinhaDeMarcar>
          )}
          <LinhaDeMarcar checked={form.avisoPrevio} aoMudar={avisoPrevio => mudar({ avisoPrevio })}>
            A pessoa avisou antes
          </LinhaDeMarcar>
        </div>
      )}
    </GradeDoFormulario>
  )
}

/**
 * Here afastamento reflects the answers given so far, while anterior only decides whether the
 * same-illness question is asked.
 */
interface PropsDaConta extends Props {
  afastamento: FatoDeAfastamento | undefined
  /** O afastamento a que este se somaria, sendo a mesma doença. */
  anterior: FatoDeAfastamento['somaCom'] | undefined
}

export function CamposDos15Dias({ form, mudar, afastamento, anterior }: PropsDaConta) {
  // Leaving here keeps the questions off screen but does not clear answers already stored in the
  // form.
  if (!contaNos15Dias(form)) return null
  // Stays at 0 when there is no leave, when it does not come from an absence or when it has no
  // end, and 0 hides the note below. A total equal to the company's limit still gets the neutral
  // note; one day more switches to the warning that the rest goes to the INSS.
  const total =
    afastamento?.origem === 'ausencia' && afastamento.fim ? diasContadosAte(afastamento, afastamento.fim) : 0
  return (
    <GradeDoFormulario>
      {anterior && (
        <CampoForm label={`É a mesma doença do afastamento de ${diaBr(anterior.inicio)} a ${diaBr(anterior.fim)}?`}>
          <Selecao
            ordenar={false}
            value={form.mesmaDoenca}
            aoEscolher={mesmaDoenca => mudar({ mesmaDoenca })}
            vazio="Não sei ainda"
            opcoes={{ sim: 'Sim: os dias se somam', nao: 'Não: a conta recomeça' }}
          />
        </CampoForm>
      )}
      <CampoForm label="Foi acidente de trânsito?">
        <Selecao
          ordenar={false}
          value={form.acidenteTransito}
          aoEscolher={acidenteTransito =>
            mudar({ acidenteTransito: acidenteTransito as Lancamento['acidenteTransito'] })
          }
          vazio="Não"
          opcoes={ACIDENTES_DE_TRANSITO}
        />
      </CampoForm>
      {total > 0 && (
        <NotaDoFormulario className={CAMPO_INTEIRO} tom={total > DIAS_DA_EMPRESA ? 'atencao' : 'neutro'}>
          {total > DIAS_DA_EMPRESA
            ? `São ${total} dias de afastamento, e a empresa paga ${DIAS_DA_EMPRESA}. Depois de registrar, o DP passa o resto ao INSS nesta mesma aba.`
            : `Com este, são ${total} dos ${DIAS_DA_EMPRESA} dias pagos pela empresa.`}
        </NotaDoFormulario>
      )}
    </GradeDoFormulario>
  )
}
