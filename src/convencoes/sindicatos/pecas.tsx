import { type ReactNode, useState } from 'react'
import { formatarCnpj } from '@/data/texto/documento'
import { comVirgula } from '@/data/texto/numeros'
import { lerQuantidade } from '@/data/texto/quantidade'
import { Selo } from '@/data/ui/avisos/Selo'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { nomeDaOpcao, type Opcoes } from '@/data/ui/listas/opcoes'
import { cnpjInteiro } from '../regua/enquadrarPessoa'

/** Numa tabela as células não quebram a linha; esta quebra. */
export const TextoCorrido = ({ children }: { children: ReactNode }) => (
  <div className="whitespace-normal">{children}</div>
)

export const CnpjDoSindicato = ({ cnpj }: { cnpj: string | null | undefined }) =>
  cnpjInteiro(cnpj) ? (
    <span className="whitespace-nowrap tabular-nums">{formatarCnpj(cnpj)}</span>
  ) : (
    <Selo tom="atencao">Sem CNPJ</Selo>
  )

interface PropsDaEscolha {
  label: string
  valor: string | null | undefined
  opcoes: Opcoes
  /** O nome da opção vazia; sem ele, há sempre uma escolhida. */
  nenhuma?: string
  /** O que dizer enquanto não há o que escolher. */
  semOpcoes?: string
  /** Para as listas que crescem: em ordem e com busca. */
  longa?: boolean
  hint?: string
  required?: boolean
  error?: ReactNode
  aoMudar: (id: string) => void
}

export const CampoDeEscolha = ({ valor, opcoes, nenhuma, semOpcoes, longa, aoMudar, ...campo }: PropsDaEscolha) => (
  <CampoForm {...campo}>
    <Selecao
      value={valor ?? ''}
      semOpcoes={semOpcoes}
      buscar={longa}
      ordenar={longa}
      aoEscolher={aoMudar}
      vazio={nenhuma}
      opcoes={opcoes}
    >
      {valor && nomeDaOpcao(opcoes, valor) === undefined && (
        <option value={valor}>{`${valor} (saiu do cadastro)`}</option>
      )}
    </Selecao>
  </CampoForm>
)

interface PropsDoNumero {
  label: string
  valor: number | null | undefined
  inteiro?: boolean
  alerta?: string | null
  hint?: string
  aoMudar: (valor: number | null) => void
}

/** Só aceita as teclas de um número: o que se vê é o que se grava. Vazio é nulo. */
export function CampoDeNumero({ label, valor, inteiro, alerta, hint, aoMudar }: PropsDoNumero) {
  const [texto, setTexto] = useState(comVirgula(valor))
  function digitar(novo: string) {
    if (!(inteiro ? /^\d*$/ : /^(\d+([.,]\d{0,4})?)?$/).test(novo)) return
    setTexto(novo)
    aoMudar(lerQuantidade(novo.replace(/[.,]$/, '')))
  }
  return (
    <CampoForm label={label} hint={alerta ? <span className="text-amber-800">{alerta}</span> : hint}>
      <CampoTexto inputMode={inteiro ? 'numeric' : 'decimal'} value={texto} aoMudar={digitar} />
    </CampoForm>
  )
}
