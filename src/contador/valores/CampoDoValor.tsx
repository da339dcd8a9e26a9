/*
 * Picks the input for a value by its unit and keeps the value as text throughout. A closed list
 * wins over the unit, then come yes/no, date and, for the rest, a text box whose keyboard depends
 * on the unit.
 */
import { CampoData } from '@/data/ui/formulario/CampoData'
import { comoCampo } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import type { PropsDoControle } from '@/data/ui/formulario/controle'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { nomesDosCodigos } from './textosDoValor'

interface Props extends PropsDoControle {
  unidade: string
  valores?: readonly string[] | null
  texto: string
  mudar: (texto: string) => void
}

/**
 * The keys are the text handed to `mudar`, so 'não' keeps its accent; the labels are just what is
 * shown.
 */
const SIM_OU_NAO = { sim: 'Sim', não: 'Não' }

// O teclado de números do telefone não tem a barra de "12/2026" e de "1/12".
const COM_TECLADO_INTEIRO = ['codigo', 'texto', 'competencia', 'fracao']

export const CampoDoValor = comoCampo(({ unidade, valores, texto, mudar, ...resto }: Props) => {
  // An empty or null `valores` counts as no list. A code without a known name is shown as it is,
  // and `false` here sends the field on to the date or text input.
  const opcoes = valores?.length
    ? valores.map(valor => ({ id: valor, nome: nomesDosCodigos[valor] ?? valor }))
    : unidade === 'booleano' && SIM_OU_NAO
  if (opcoes)
    return (
      <Selecao
        aria-label={resto.id ? undefined : 'Valor'}
        {...resto}
        ordenar={false}
        value={texto}
        aoEscolher={mudar}
        vazio="Escolha"
        opcoes={opcoes}
      />
    )
  if (unidade === 'data') return <CampoData {...resto} value={texto} aoMudar={mudar} />
  return (
    <CampoTexto
      {...resto}
      value={texto}
      aoMudar={mudar}
      inputMode={COM_TECLADO_INTEIRO.includes(unidade) ? undefined : 'decimal'}
      className="tabular-nums"
    />
  )
})
