/*
 * Draws the inputs for registration details a person still has to give, or wants to correct, and
 * reports each change to the parent. Item ids are looked up in a table that says which inputs they
 * open, while the event's own extra questions go to a separate form below. No answer is stored
 * here: values come in through `respostas`, and edits go out as functions that turn the previous
 * answers into the new ones.
 */
import type { RespostaExtra } from '@/cadastro/prestador'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { CamposExtrasForm } from '../ajustes/CamposExtrasForm'
import type { CampoDeCadastro } from '../tipos'
import type { CampoDigitado, Digitados, ItemQueFalta } from './dadosQueFaltam'

/**
 * Each entry is the field to write, its label and its input type. One id can open several inputs:
 * `cnv` gives a number and a date. An id without an entry draws nothing here.
 */
const ENTRADAS: Readonly<Record<string, readonly [CampoDigitado, string, 'text' | 'email' | 'date'][]>> = {
  dataNascimento: [['dataNascimento', 'Data de nascimento', 'date']],
  endereco: [['endereco', 'Endereço (rua, nº, bairro)', 'text']],
  email: [['email', 'E-mail', 'email']],
  cnv: [
    ['cnvNumero', 'Número da CNV', 'text'],
    ['cnvValidade', 'Validade da CNV', 'date'],
  ],
  reciclagem: [['reciclagemValidade', 'Vencimento da reciclagem', 'date']],
}

/** Na ordem da ficha, para quem corrige o cadastro inteiro. */
export const TODOS_OS_CAMPOS: readonly ItemQueFalta[] = Object.keys(ENTRADAS).map(id => ({ id, porLei: false }))

export interface RespostasDaPagina {
  /**
   * A field that is absent here is shown as an empty input.
   */
  digitados: Digitados
  extras: Record<string, RespostaExtra>
}

interface Props {
  itens: readonly ItemQueFalta[]
  campos: readonly CampoDeCadastro[]
  respostas: RespostasDaPagina
  /**
   * Receives a function rather than a finished value, so the parent can apply it to its latest
   * answers and two quick edits don't overwrite each other.
   */
  aoMudar: (mudar: (antes: RespostasDaPagina) => RespostasDaPagina) => void
  /**
   * Optional: when it is left out, no typed field carries the "está faltando" mark.
   */
  faltaId?: Readonly<Record<string, boolean>>
}

export function CamposQueFaltam({ itens, campos, respostas, aoMudar, faltaId }: Props) {
  // Copies both levels, so the other typed fields and the extras survive the change.
  const digitar = (campo: CampoDigitado, valor: string) =>
    aoMudar(antes => ({ ...antes, digitados: { ...antes.digitados, [campo]: valor } }))
  return (
    <>
      <GradeDoFormulario>
        {itens.flatMap(({ id, porLei }) =>
          (ENTRADAS[id] ?? []).map(([campo, rotulo, tipo]) => (
            <CampoForm
              key={campo}
              label={
                <>
                  {rotulo}
                  {porLei && <span className="text-red-700"> (exigido por lei)</span>}
                  {faltaId?.[id] && <span className="text-amber-700"> — está faltando</span>}
                </>
              }
            >
              {tipo === 'date' ? (
                <CampoData
                  nascimento={campo === 'dataNascimento'}
                  value={respostas.digitados[campo] ?? ''}
                  aoMudar={valor => digitar(campo, valor)}
                />
              ) : (
                <CampoTexto
                  type={tipo}
                  maxLength={240}
                  value={respostas.digitados[campo] ?? ''}
                  aoMudar={valor => digitar(campo, valor)}
                />
              )}
            </CampoForm>
          )),
        )}
      </GradeDoFormulario>
      <CamposExtrasForm
        campos={campos}
        extras={respostas.extras}
        faltaId={faltaId}
        setExtras={mudarExtras => aoMudar(antes => ({ ...antes, extras: { ...mudarExtras(antes.extras) } }))}
      />
    </>
  )
}
