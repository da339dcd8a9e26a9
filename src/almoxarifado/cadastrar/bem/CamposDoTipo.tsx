/*
 * Builds the technical fields of an asset from the definition of its type. The definition decides
 * which input each field gets, while the values stay with the parent as strings under the key of
 * each field, whatever the kind.
 */
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario, LARGURA_ESTREITA } from '@/data/ui/formulario/secoes'
import { type CamposExtras, camposDoTipo } from '../../bens/fichaTecnica'
import type { CampoDoTipo, TipoDeBem } from '../../tipos'
import type { Especificacoes } from './formularioDoBem'

interface Props {
  tipo: TipoDeBem | null
  extras: CamposExtras | null
  valores: Especificacoes
  aoMudar: (chave: string, valor: string) => void
}

/**
 * A field 'Peso' with unit 'kg' that is required becomes "Peso (kg) *"; without either it is just
 * "Peso".
 */
const rotuloDoCampo = ({ rotulo, unidade, obrigatorio }: CampoDoTipo): string =>
  rotulo + (unidade ? ` (${unidade})` : '') + (obrigatorio ? ' *' : '')

function campoDe({ tipo, opcoes = [] }: CampoDoTipo, valor: string, mudar: (valor: string) => void) {
  // A list with no options falls through to the text input, so the field can still be filled in.
  if (tipo === 'lista' && opcoes.length)
    return <Selecao value={valor} vazio="escolha…" opcoes={opcoes} aoEscolher={mudar} />
  // The answer is kept as 'sim' or 'nao', and the empty string means not answered, which is
  // different from no.
  if (tipo === 'booleano')
    return <Selecao value={valor} vazio="—" opcoes={{ sim: 'Sim', nao: 'Não' }} aoEscolher={mudar} />
  if (tipo === 'data') return <CampoData value={valor} aoMudar={mudar} />
  // This changes just the keyboard offered on touch devices; the value goes on as the typed text,
  // with no conversion here.
  const comNumero = tipo === 'numero' || tipo === 'dinheiro'
  return (
    <CampoTexto
      value={valor}
      inputMode={comNumero ? 'decimal' : undefined}
      placeholder={tipo === 'dinheiro' ? 'R$' : undefined}
      maxLength={200}
      autoComplete="off"
      aoMudar={mudar}
    />
  )
}

/** A ficha técnica: cada tipo de equipamento tem os seus campos. */
export function CamposDoTipo({ tipo, extras, valores, aoMudar }: Props) {
  const campos = camposDoTipo(tipo, extras)
  // Without fields nothing is drawn, not even an empty grid.
  if (!campos.length) return null
  return (
    <GradeDoFormulario minimo={LARGURA_ESTREITA}>
      {campos.map(campo => (
        <CampoForm key={campo.chave} label={rotuloDoCampo(campo)} hint={campo.dica}>
          {campoDe(campo, valores[campo.chave] ?? '', valor => aoMudar(campo.chave, valor))}
        </CampoForm>
      ))}
    </GradeDoFormulario>
  )
}
