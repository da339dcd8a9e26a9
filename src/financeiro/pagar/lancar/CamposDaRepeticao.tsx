/*
 * Asks whether a new expense repeats and shows the fields of the chosen mode: number of parts, or
 * interval and end month. The state lives in the caller, which receives each change as a patch.
 * Under the fields comes a summary of the parts or a sentence describing the recurring bill. When
 * the recurring bill validates, its model also feeds the warning about repeated months.
 */
import { ehDiaIso, mesAnterior } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import type { ErrosPorCampo } from '@/data/ui/formulario/errosPorCampo'
import { LinhaDeMarcar, NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { CampoMes } from '@/data/ui/mes/CampoMes'
import { AvisoDosMesesRepetidos } from '../../recorrentes/AvisoDosMesesRepetidos'
import { PERIODICIDADES, textoDaContaFixa, validarContaFixa } from '../../recorrentes/modelo'
import { resumoDasParcelas } from './parcelarDespesa'
import { MAXIMO_DE_PARCELAS, parcelasDe, type RascunhoDaDespesa, type Repeticao } from './rascunho'

/**
 * Typed by the mode itself, so a mode added to `Repeticao` without a label here fails to compile.
 */
const MODOS: Record<Repeticao['modo'], string> = {
  unica: 'Não: é uma conta só',
  parcelada: 'Em parcelas',
  fixo: 'Sim, com valor fixo',
  variavel: 'Sim, com valor variável',
}

interface Props {
  form: RascunhoDaDespesa
  repeticao: Repeticao
  erros: ErrosPorCampo<'parcelas' | 'periodicidadeMeses' | 'ate'>
  /**
   * Changing the mode sends only `modo`; parts, interval and end month keep their values if the
   * person switches back.
   */
  mudar: (campos: Partial<Repeticao>) => void
}

export function CamposDaRepeticao({ form, repeticao, erros, mudar }: Props) {
  const { modo, parcelas, competenciaAcompanha, periodicidadeMeses, ate } = repeticao
  const repete = modo === 'fixo' || modo === 'variavel'
  // False when nothing recurs. Otherwise the result has `modelo` only if validation passed, hence
  // the `in` test before showing the warning.
  const fixa = repete && validarContaFixa(form, modo, repeticao)
  // Clearing the parts field sends Number('') = 0, and `parcelas || ''` shows that 0 as an empty
  // field. The interval selector works with text, so 3 months goes out as '3' and comes back
  // through Number. The end month starts at the current one and reaches 120 months ahead, through
  // a negative step back: '2024-05' allows up to '2034-05'.
  return (
    <>
      <GradeDoFormulario minimo="13rem">
        <CampoForm label="Repete?">
          <Selecao value={modo} aoEscolher={valor => mudar({ modo: valor })} opcoes={MODOS} />
        </CampoForm>
        {modo === 'parcelada' && (
          <CampoForm label="Parcelas" required error={erros.parcelas}>
            <CampoTexto
              type="number"
              min={2}
              max={MAXIMO_DE_PARCELAS}
              value={parcelas || ''}
              aoMudar={parcelas => mudar({ parcelas: Number(parcelas) })}
            />
          </CampoForm>
        )}
        {repete && (
          <>
            <CampoForm label="De quanto em quanto tempo" error={erros.periodicidadeMeses}>
              <Selecao
                value={periodicidadeMeses}
                aoEscolher={periodicidadeMeses => mudar({ periodicidadeMeses: Number(periodicidadeMeses) })}
                opcoes={PERIODICIDADES.map(({ meses, rotulo }) => ({ id: String(meses), nome: rotulo }))}
              />
            </CampoForm>
            <CampoForm label="Até quando" error={erros.ate}>
              <CampoMes
                vazio="Sem fim"
                de={hoje().slice(0, 7)}
                ate={mesAnterior(hoje().slice(0, 7), -120)}
                valor={ate}
                aoMudar={ate => mudar({ ate })}
              />
            </CampoForm>
          </>
        )}
      </GradeDoFormulario>
      {modo === 'parcelada' && (
        <LinhaDeMarcar
          checked={competenciaAcompanha}
          aoMudar={competenciaAcompanha => mudar({ competenciaAcompanha })}
          detalhe={ehDiaIso(form.dataVencimento) && resumoDasParcelas(parcelasDe(form, repeticao))}
        >
          A competência acompanha cada parcela
        </LinhaDeMarcar>
      )}
      {repete && (
        <NotaDoFormulario>{textoDaContaFixa(modo, periodicidadeMeses, form.dataVencimento, ate)}</NotaDoFormulario>
      )}
      {fixa && 'modelo' in fixa && <AvisoDosMesesRepetidos modelo={fixa.modelo} />}
    </>
  )
}
