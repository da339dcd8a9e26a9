import { type ReactNode, useState } from 'react'
import { CampoForm, comoCampo } from '../formulario/CampoForm'
import type { PropsDoControle } from '../formulario/controle'
import { buscarEOrdenar } from '../listas/busca'
import { CampoComLista, type Sugestao } from '../listas/CampoComLista'

interface Props {
  valor: string
  aoMudar: (nome: string) => void
  /** Quem se espera que seja; outra pessoa escreve o nome. */
  sugestoes: readonly Sugestao[]
}

const NomeComSugestoes = comoCampo(function NomeComSugestoes({
  valor,
  aoMudar,
  sugestoes,
  ...resto
}: Props & PropsDoControle) {
  const [aberta, setAberta] = useState(false)
  const escolhido = sugestoes.find(({ nome }) => nome === valor)
  return (
    <CampoComLista
      {...resto}
      classeDoCampo="campo"
      placeholder="O seu nome"
      texto={valor}
      aoDigitar={texto => {
        setAberta(true)
        aoMudar(texto)
      }}
      aberta={aberta}
      aoAbrir={() => setAberta(true)}
      aoFechar={() => setAberta(false)}
      // Quem troca o nome de outro vê todos.
      sugestoes={aberta ? buscarEOrdenar(sugestoes, escolhido ? '' : valor, ({ nome }) => nome) : []}
      marcaInicial={-1}
      escolhido={escolhido?.id ?? ''}
      aoEscolher={({ nome }) => aoMudar(nome)}
    />
  )
})

/** Num aparelho de todos, a conta não diz quem o tem na mão. */
export const QuemEVoce = ({ erro, ...campo }: Props & { erro?: ReactNode }) => (
  <CampoForm label="Quem é você?" required error={erro}>
    <NomeComSugestoes {...campo} />
  </CampoForm>
)
