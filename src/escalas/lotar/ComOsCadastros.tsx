import type { ReactNode } from 'react'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Janela } from '@/data/ui/janelas/Janela'
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { Cadastros } from './cadastros'
import { useCadastros } from './useCadastros'

interface Props {
  aoFechar: () => void
  children: (cadastros: Cadastros) => ReactNode
}

/** Deixa abrir uma janela de lotação de qualquer tela: as leituras que a tela já tem respondem na hora. */
export function ComOsCadastros({ aoFechar, children }: Props) {
  const { cadastros, erro } = useCadastros()
  if (cadastros) return children(cadastros)
  return (
    <Janela open={!!erro} title="Escala" aoFechar={aoFechar}>
      <ErroComTentar mensagem={mensagemDeErro(erro, 'ler as escalas')} />
    </Janela>
  )
}
