/*
 * Offers a search field for choosing the person of a lotação, asking pessoaOpcoes to leave out the
 * inactive and then removing the ids in `fora`; the choice goes back to the caller as a
 * funcionarioId.
 */
import { type ReactNode, useMemo } from 'react'
import { pessoaOpcoes } from '@/cadastro/equipe/pessoaOpcoes'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { SeletorPessoa } from '@/data/ui/pessoas/SeletorPessoa'
import type { Cadastros } from './cadastros'

interface Props {
  rotulo: string
  valor: string
  erro?: ReactNode
  aoMudar: (funcionarioId: string) => void
  cadastros: Cadastros
  /** Quem já foi escolhido. */
  fora?: readonly string[]
}

export function SeletorDeQuemLotar({ rotulo, valor, erro, aoMudar, cadastros, fora }: Props) {
  const { pessoas, escalas, postos } = cadastros
  const todas = useMemo(
    () => pessoaOpcoes(pessoas, { escalas, postos, incluirInativos: false }),
    [pessoas, escalas, postos],
  )
  // Kept apart from the first memo so that a new `fora` array just filters again, without
  // rebuilding the options. Leaving `fora` out keeps everybody. The current valor should not be in
  // it, or its own option would be missing from the list.
  const opcoes = useMemo(() => todas.filter(({ id }) => !fora?.includes(id)), [todas, fora])
  return (
    <CampoForm label={rotulo} error={erro}>
      <SeletorPessoa
        rotulo={rotulo}
        opcoes={opcoes}
        valor={valor}
        aoMudar={aoMudar}
        placeholder="Nome, cargo ou posto…"
      />
    </CampoForm>
  )
}
