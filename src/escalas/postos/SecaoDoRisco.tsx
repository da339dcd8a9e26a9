/*
 * Edits the insalubridade percentage, the periculosidade flag and the laudo of a posto, and lists
 * earlier versions of that risk. The helpers texto and dia bind inputs to form fields by name and
 * send each change to mudar as a partial form. The question of when the new risk starts appears
 * only while abreVersaoDoRisco, given the form, its opening state and the stored risk, says so.
 */
import { diaBr } from '@/data/calendario/textos'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import {
  CAMPO_INTEIRO,
  GradeDoFormulario,
  LARGURA_ESTREITA,
  SecaoDoFormulario,
  SubsecaoDoFormulario,
} from '@/data/ui/formulario/secoes'
import type { Posto, VersaoDoRisco } from '../tipos'
import { AvisoDoRiscoVendido } from './AvisoDoRiscoVendido'
import { abreVersaoDoRisco, type PostoEmEdicao, type PropsDaSecao } from './formularioDoPosto'
import { vendidaComRisco } from './riscoVendido'

interface Props extends PropsDaSecao, PostoEmEdicao {
  posto: Posto | null
}

/**
 * Joins only the parts that exist. A version with 20 percent, laudo 77 and no periculosidade reads
 * as its dates followed by 'insalubridade de 20% · laudo 77'. Without vigenteDe only the end is
 * written, and a percentage of 0 is falsy, so it drops out.
 */
const textoDaVersao = ({ vigenteDe, vigenteAte, insalubridadePct, adicionalPericulosidade, laudo }: VersaoDoRisco) =>
  [
    vigenteDe ? `De ${diaBr(vigenteDe)} a ${diaBr(vigenteAte)}` : `Até ${diaBr(vigenteAte)}`,
    insalubridadePct && `insalubridade de ${insalubridadePct}%`,
    adicionalPericulosidade && 'periculosidade',
    laudo?.numero && `laudo ${laudo.numero}`,
  ]
    .filter(Boolean)
    .join(' · ')

/**
 * The notice about sold risk needs a stored posto with at least one planned line that
 * vendidaComRisco accepts; a null posto shows none. The history is listed from the last stored
 * entry to the first, and toReversed works on a copy, so risco.historico keeps its order.
 */
export function SecaoDoRisco({ form, erros, mudar, aoAbrir, risco, posto }: Props) {
  // Whatever is typed goes to the form as text, the percentage included: a number input also
  // yields a string, and '' when emptied. TypeScript widens a computed key of a union type, so
  // this list of names is what keeps a wrong field out.
  const texto = (campo: 'insalubridadePct' | 'laudoNumero' | 'laudoResponsavel' | 'laudoAgentes') => ({
    value: form[campo],
    onChange: ({ target }: { target: { value: string } }) => mudar({ [campo]: target.value }),
  })
  // CampoData hands over the value itself rather than an event, so dia and texto aren't
  // interchangeable.
  const dia = (campo: 'laudoEmitidoEm' | 'laudoValidoAte' | 'riscoVigenteDe') => ({
    value: form[campo],
    aoMudar: (valor: string) => mudar({ [campo]: valor }),
  })
  return (
    <SecaoDoFormulario
      id="risco"
      titulo="Insalubridade e periculosidade"
      descricao="Valem para quem está lotado aqui. O percentual escrito na ficha de uma pessoa prevalece sobre o do posto."
    >
      {posto?.previstos?.some(vendidaComRisco) && <AvisoDoRiscoVendido posto={posto} form={form} />}
      <GradeDoFormulario minimo={LARGURA_ESTREITA}>
        <CampoForm label="Insalubridade (%)" hint={risco?.vigenteDe && `Em vigor desde ${diaBr(risco.vigenteDe)}.`}>
          <CampoTexto type="number" min={0} max={100} step={10} {...texto('insalubridadePct')} />
        </CampoForm>
        <LinhaDeMarcar
          className="sm:col-span-2 sm:mt-6"
          checked={form.adicionalPericulosidade}
          aoMudar={adicionalPericulosidade => mudar({ adicionalPericulosidade })}
        >
          O posto dá adicional de periculosidade
        </LinhaDeMarcar>
        <CampoForm label="Número do laudo" className="col-start-1">
          <CampoTexto {...texto('laudoNumero')} />
        </CampoForm>
        <CampoForm label="Emitido em">
          <CampoData {...dia('laudoEmitidoEm')} />
        </CampoForm>
        <CampoForm label="Válido até">
          <CampoData {...dia('laudoValidoAte')} />
        </CampoForm>
        <CampoForm label="Responsável técnico" className={CAMPO_INTEIRO}>
          <CampoTexto {...texto('laudoResponsavel')} />
        </CampoForm>
        <CampoForm label="Agentes" className={CAMPO_INTEIRO}>
          <CampoTexto placeholder="Ex.: agentes biológicos, ruído" {...texto('laudoAgentes')} />
        </CampoForm>
        {abreVersaoDoRisco({ form, aoAbrir, risco }) && (
          <CampoForm
            label="O risco novo vale a partir de"
            error={erros.riscoVigenteDe}
            hint="Vazio, a partir de hoje. O anterior fica guardado e vale até a véspera."
            className="sm:col-span-2"
          >
            <CampoData {...dia('riscoVigenteDe')} />
          </CampoForm>
        )}
      </GradeDoFormulario>
      {!!risco?.historico?.length && (
        <SubsecaoDoFormulario titulo={`Versões anteriores (${risco.historico.length})`}>
          <p className="text-sm whitespace-pre-line text-slate-700">
            {risco.historico.toReversed().map(textoDaVersao).join('\n')}
          </p>
        </SubsecaoDoFormulario>
      )}
    </SecaoDoFormulario>
  )
}
