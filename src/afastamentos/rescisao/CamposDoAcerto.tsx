/*
 * Draws the form in which someone says how and when a person leaves. The values live with the
 * caller: the fields show what `escolhas` holds and send back partial changes through `mudar`, and
 * just the pension percentage keeps its own typed text. The reason for leaving rules the rest,
 * since it decides which notice marks appear and whether the FGTS balance is asked for, and
 * choosing another one clears the marks of the one before. `acerto` is the result worked out from
 * these choices; until it exists, the fields that depend on it stay hidden.
 */
import { useState } from 'react'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { comVirgula } from '@/data/texto/numeros'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { diasPorCumprir } from '@/folha/rescisao/prazos'
import {
  REGRAS_DOS_TIPOS_DE_DESLIGAMENTO,
  ROTULOS_DOS_TIPOS_DE_DESLIGAMENTO,
  TIPOS_DE_DESLIGAMENTO,
  TIPOS_PRINCIPAIS_DE_DESLIGAMENTO,
  type TipoDeDesligamento,
} from '@/folha/rescisao/tiposDeDesligamento'
import { type Acerto, type EscolhasDoAcerto, erroDoDiaDoAviso } from './apurarAcerto'

interface Props {
  escolhas: EscolhasDoAcerto
  mudar: (parte: Partial<EscolhasDoAcerto>) => void
  /**
   * Absent while there is no result: then there is no check of the notice day, no FGTS estimate,
   * no vale field and no pension fields.
   */
  acerto?: Acerto
}

/**
 * A `Set` keeps the first position of each value, so the main types lead the list and do not show
 * up again among the full one.
 */
const OS_PRINCIPAIS_PRIMEIRO = [...new Set([...TIPOS_PRINCIPAIS_DE_DESLIGAMENTO, ...TIPOS_DE_DESLIGAMENTO])]
/**
 * Spread before the mark being changed, so that marks which exclude each other, or a notice date
 * nobody asks for any more, are not left behind in the choices.
 */
const SEM_MARCAS = { avisoTrabalhado: false, avisoDispensado: false, dataDoAviso: '', indenizacaoDispensada: false }

/** O art. 480 só deixa cobrar o prejuízo que se prova: quem tem a prova desmarca. */
const marcasAoEscolher = (motivo: TipoDeDesligamento) => ({
  ...SEM_MARCAS,
  indenizacaoDispensada: motivo === 'experiencia-antecipada-empregado',
})

/**
 * Shows one of three things: the art. 480 mark, nothing when the type asks for no notice, or the
 * notice marks. Ticking or unticking the worked notice starts from `SEM_MARCAS`, so it also drops
 * the date and the waiver.
 */
function MarcasDoAviso({ escolhas, mudar, acerto }: Props) {
  const { motivo, desligamento, avisoTrabalhado = false, avisoDispensado = false, dataDoAviso = '' } = escolhas
  const { aviso } = REGRAS_DOS_TIPOS_DE_DESLIGAMENTO[motivo]
  // Comes before the test of `aviso`, so this type gets its own mark whatever its notice rule
  // says.
  if (motivo === 'experiencia-antecipada-empregado')
    return (
      <LinhaDeMarcar
        checked={!!escolhas.indenizacaoDispensada}
        aoMudar={indenizacaoDispensada => mudar({ ...SEM_MARCAS, indenizacaoDispensada })}
        detalhe="Só se cobra com prejuízo comprovado."
      >
        A empresa não cobra a indenização do art. 480
      </LinhaDeMarcar>
    )
  if (aviso === 'nenhum') return null
  // Without a result there is nothing to check the day against, so no error is shown. The field
  // also holds the error back while the date is blank.
  const erro = acerto ? erroDoDiaDoAviso(acerto, escolhas) : null
  // Days left are counted just for a worked notice whose day raised no error; otherwise it is 0.
  // That 0 hides the waiver mark when the company owes the notice, but not when the employee owes
  // it and did not work it: there the label speaks of the notice as a whole instead of a number of
  // days.
  const faltavam = avisoTrabalhado && !erro ? diasPorCumprir(dataDoAviso, desligamento) : 0
  const osQueFaltavam = `os dias que faltavam (${faltavam})`
  return (
    <div className="flex flex-wrap items-start gap-x-8">
      <LinhaDeMarcar
        checked={avisoTrabalhado}
        aoMudar={trabalhado => mudar({ ...SEM_MARCAS, avisoTrabalhado: trabalhado })}
        detalhe={aviso === 'empresa' && 'Até 30 dias. Os que o tempo de casa acrescenta são indenizados.'}
      >
        O aviso prévio foi trabalhado
      </LinhaDeMarcar>
      {avisoTrabalhado && (
        <CampoForm label="Dia em que se deu o aviso" required error={dataDoAviso && erro} className="w-56">
          <CampoData value={dataDoAviso} aoMudar={dia => mudar({ dataDoAviso: dia })} />
        </CampoForm>
      )}
      {(faltavam > 0 || (aviso === 'empregado' && !avisoTrabalhado)) && (
        <LinhaDeMarcar
          checked={avisoDispensado}
          aoMudar={dispensado => mudar({ avisoDispensado: dispensado })}
          detalhe={aviso === 'empresa' && 'Só com a prova do emprego novo (Súmula 276 do TST).'}
        >
          {aviso === 'empresa'
            ? `A pessoa saiu para um emprego novo: não se pagam ${osQueFaltavam}`
            : `A empresa dispensou ${faltavam ? osQueFaltavam : 'o cumprimento do aviso'}`}
        </LinhaDeMarcar>
      )}
    </div>
  )
}

function PensaoNoFgts({ escolhas: { percAliment = 0, vrAlimCentavos = 0 }, mudar }: Props) {
  // The text is kept apart from the number because "12," is already 12 for the calculation:
  // showing the number back would eat the comma while the person types. `percAliment` is read here
  // once, when the fields appear.
  const [digitado, setDigitado] = useState(percAliment ? comVirgula(percAliment) : '')
  function digitar(texto: string) {
    const percentual = Number(texto.replace(',', '.'))
    // A refused key changes neither the text nor the choice. "12,5" passes and sends 12.5, a blank
    // passes and sends 0, "12,345" fails for its third decimal, and "100,5" fits the pattern but
    // is over 100.
    if (!/^(\d{1,3}([,.]\d{0,2})?)?$/.test(texto) || percentual > 100) return
    setDigitado(texto)
    mudar({ percAliment: percentual })
  }
  return (
    <>
      <CampoForm label="Pensão a reter do FGTS (%)" hint="Só se a decisão judicial manda">
        <CampoTexto inputMode="decimal" className="text-right tabular-nums" value={digitado} aoMudar={digitar} />
      </CampoForm>
      <CampoForm label="Pensão a reter do FGTS (valor)" hint="Só se a decisão judicial manda">
        <CampoDinheiro valueCents={vrAlimCentavos} aoMudar={valor => mudar({ vrAlimCentavos: valor })} />
      </CampoForm>
    </>
  )
}

export function CamposDoAcerto({ escolhas, mudar, acerto }: Props) {
  // `vale` gets no default here because undefined has a meaning: the field then shows
  // `acerto.valeFechado`. A text that was erased is '' and stays blank, since `??` does not
  // replace it.
  const { motivo, desligamento, vale, saldoFgtsCentavos = 0, pagamentoEm = '' } = escolhas
  const pagaPensao = !!acerto?.func.pensaoAlimenticiaCentavos
  // A hint for the balance field, which appears just for types whose `multaPct` is above zero.
  const estimado = acerto && `Em branco, estima-se ${formatarCentavos(acerto.fgtsEstimadoCentavos)}`
  return (
    <div className="flex flex-col gap-1">
      <GradeDoFormulario minimo="17rem">
        <CampoForm label="Motivo da saída">
          <Selecao
            value={motivo}
            aoEscolher={id => {
              // The marks come first and the reason after, in a single change, so the choices
              // never hold the new reason with the old marks. Choosing
              // 'experiencia-antecipada-empregado' sends `indenizacaoDispensada` already true;
              // other types send it false.
              const motivo = id as TipoDeDesligamento
              mudar({ ...marcasAoEscolher(motivo), motivo })
            }}
            opcoes={OS_PRINCIPAIS_PRIMEIRO.map(tipo => ({ id: tipo, nome: ROTULOS_DOS_TIPOS_DE_DESLIGAMENTO[tipo] }))}
          />
        </CampoForm>
        <CampoForm
          label="Último dia trabalhado"
          hint={motivo === 'morte-do-empregado' && 'O dia do falecimento'}
          required
        >
          <CampoData value={desligamento} aoMudar={dia => mudar({ desligamento: dia })} />
        </CampoForm>
        <CampoForm label="Dia do pagamento" hint="Em branco, vale o prazo legal">
          <CampoData value={pagamentoEm} aoMudar={dia => mudar({ pagamentoEm: dia })} />
        </CampoForm>
        {REGRAS_DOS_TIPOS_DE_DESLIGAMENTO[motivo].multaPct > 0 && (
          <CampoForm label="Saldo do FGTS para fins rescisórios" hint={estimado}>
            <CampoDinheiro valueCents={saldoFgtsCentavos} aoMudar={saldo => mudar({ saldoFgtsCentavos: saldo })} />
          </CampoForm>
        )}
        {acerto && !acerto.fechado && (
          <CampoForm
            label="Vale pago no mês da saída"
            required={acerto.temVale}
            hint={acerto.temVale && '0, se não foi pago'}
          >
            <CampoTexto
              inputMode="decimal"
              className="text-right tabular-nums"
              value={vale ?? acerto.valeFechado}
              aoMudar={vale => mudar({ vale })}
            />
          </CampoForm>
        )}
        {pagaPensao && <PensaoNoFgts escolhas={escolhas} mudar={mudar} />}
      </GradeDoFormulario>
      {/* Quem responde pelo aviso já escolheu o motivo que o pede. */}
      <MarcasDoAviso escolhas={escolhas} mudar={marcas => mudar({ motivo, ...marcas })} acerto={acerto} />
    </div>
  )
}
