import { CampoData } from '@/data/ui/formulario/CampoData'
import { comoCampo } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { nomesDosCodigos } from './textosDoValor'

interface Props {
  unidade: string
  valores?: readonly string[] | null
  texto: string
  mudar: (texto: string) => void
  id?: string
  invalido?: boolean
  descritoPor?: string
}

const SIM_OU_NAO = { sim: 'Sim', não: 'Não' }

// O teclado de números do telefone não tem a barra de "12/2026" e de "1/12".
const COM_TECLADO_INTEIRO = ['codigo', 'texto', 'competencia', 'fracao']

export const CampoDoValor = comoCampo(({ unidade, valores, texto, mudar, id, invalido, descritoPor }: Props) => {
  const opcoes = valores?.length
    ? valores.map(valor => ({ id: valor, nome: nomesDosCodigos[valor] ?? valor }))
    : unidade === 'booleano' && SIM_OU_NAO
  if (opcoes)
    return (
      <Selecao
        id={id}
        aria-label={id ? undefined : 'Valor'}
        ordenar={false}
        value={texto}
        aoEscolher={mudar}
        vazio="Escolha"
        opcoes={opcoes}
      />
    )
  if (unidade === 'data') return <CampoData id={id} value={texto} aoMudar={mudar} />
  return (
    <CampoTexto
      id={id}
      value={texto}
      aoMudar={mudar}
      error={invalido}
      aria-invalid={invalido || undefined}
      aria-describedby={descritoPor}
      inputMode={COM_TECLADO_INTEIRO.includes(unidade) ? undefined : 'decimal'}
      className="tabular-nums"
    />
  )
})
