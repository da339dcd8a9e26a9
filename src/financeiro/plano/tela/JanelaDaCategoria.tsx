/*
 * Window for creating a category or changing its name, subgroup and group. The fields live in a
 * local form copied from the category when the window opens, and reach the plan only through
 * gravar, after the name has been checked against the other categories. The id is never edited,
 * which is what keeps existing expenses tied to a renamed category.
 */
import { useState } from 'react'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { Janela } from '@/data/ui/janelas/Janela'
import { categoriaComONome } from '../importarCategorias'
import { type CategoriaFinanceira, ehCategoriaPadrao } from '../planoDeContas'
import { SeletorDeGrupo } from './SeletorDeGrupo'
import { useGravarPlano } from './useGravarPlano'

interface Props {
  /** Sem nome, é nova. */
  categoria: CategoriaFinanceira
  plano: readonly CategoriaFinanceira[]
  aoFechar: () => void
}

export function JanelaDaCategoria({ categoria, plano, aoFechar }: Props) {
  const { gravar, salvando } = useGravarPlano()
  const [form, setForm] = useState({ nome: categoria.nome, subgrupo: categoria.subgrupo ?? '', grupo: categoria.grupo })
  const { id } = categoria
  const deFabrica = ehCategoriaPadrao(id)
  // The trimmed name is used both for the check and for saving, so a name made only of spaces
  // counts as empty.
  const nome = form.nome.trim()

  // The category itself is taken out of the comparison, or saving it with its name unchanged would
  // be refused as a duplicate. Archived categories still count, and the message says so, because
  // the user would not find them in the selector.
  function erroDoNome() {
    const outras = plano.filter(outra => outra.id !== id)
    const repetida = categoriaComONome(nome, outras)
    if (!nome) return 'Dê um nome à categoria.'
    return repetida && `Já existe "${repetida.nome}"${repetida.arquivada ? ', arquivada' : ''}.`
  }
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({ nome: erroDoNome() }))

  // The order inside the object matters: nome and subgrupo come after the spread, so ' Luz ' in
  // the form is saved as 'Luz'. The window closes only after a successful save, which keeps the
  // typed text if it fails.
  async function salvar() {
    if (cobrarErros()) return
    if (await gravar({ ...form, id, nome, subgrupo: form.subgrupo.trim() })) aoFechar()
  }

  return (
    <Janela
      open
      title={categoria.nome ? 'Renomear a categoria' : 'Nova categoria'}
      aoFechar={aoFechar}
      principal={{ rotulo: 'Salvar', gravando: salvando, aoClicar: salvar }}
    >
      <div className="flex flex-col gap-4">
        <CampoForm label="Nome" required error={erros.nome} hint="Vale também para o que já foi lançado.">
          <CampoTexto autoFocus maxLength={80} value={form.nome} aoMudar={nome => setForm({ ...form, nome })} />
        </CampoForm>
        <CampoForm label="Subgrupo">
          <CampoTexto maxLength={80} value={form.subgrupo} aoMudar={subgrupo => setForm({ ...form, subgrupo })} />
        </CampoForm>
        <CampoForm
          label="Grupo"
          hint={
            deFabrica
              ? 'Uma categoria padrão não muda de grupo.'
              : categoria.nome && 'Mudá-lo muda também o resultado dos meses que passaram, até dos fechados.'
          }
        >
          <SeletorDeGrupo disabled={deFabrica} value={form.grupo} aoMudar={grupo => setForm({ ...form, grupo })} />
        </CampoForm>
      </div>
    </Janela>
  )
}
