/*
 * Form fields shared by the batch tabs: dates, group of people, and reason with its button. They
 * keep no state of their own: the values come from the tab, and each change of dates or group
 * hands back a whole new object with the other fields copied.
 */
import type { ReactNode } from 'react'
import type { Periodo } from '@/data/calendario/dias'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { porNome } from '../folhaManual/quemTemFolha'
import type { CadastroDoPonto, Grupo } from './grupo'

export const CamposDeDatas = ({ periodo, mudar }: { periodo: Periodo; mudar: (periodo: Periodo) => void }) => (
  <>
    <CampoForm label="De">
      <CampoData value={periodo.de} aoMudar={de => mudar({ ...periodo, de })} />
    </CampoForm>
    <CampoForm label="Até">
      <CampoData value={periodo.ate} aoMudar={ate => mudar({ ...periodo, ate })} />
    </CampoForm>
  </>
)

interface PropsDoGrupo {
  cadastro: CadastroDoPonto
  grupo: Grupo
  mudar: (grupo: Grupo) => void
}

/**
 * Company, client and post choose by id, while the search is free text. The group is only
 * described here; whoever receives it does the filtering.
 */
export function CamposDoGrupo({ cadastro: { empresas, clientes, postos }, grupo, mudar }: PropsDoGrupo) {
  // Changing the client also empties the post, which might belong to the previous one: from client
  // a with post p1, choosing b gives client b and no post. Choosing a post leaves the client as it
  // was. The options are sorted in a copy, so the lists of the registry keep their order.
  const escolha = (
    rotulo: string,
    campo: keyof Grupo,
    todos: string,
    itens: readonly { id: string; nome?: string }[],
  ) => (
    <CampoForm label={rotulo}>
      <Selecao
        value={grupo[campo]}
        aoEscolher={valor => mudar({ ...grupo, ...(campo === 'clienteId' && { postoId: '' }), [campo]: valor })}
        vazio={todos}
        opcoes={itens.toSorted(porNome).map(({ id, nome = '' }) => ({ id, nome }))}
      />
    </CampoForm>
  )
  // With no client chosen, the posts of all clients are offered.
  const doCliente = postos.filter(({ clienteId }) => !grupo.clienteId || clienteId === grupo.clienteId)
  return (
    <>
      {escolha('Empresa', 'empresaId', 'Todas', empresas)}
      {escolha('Cliente', 'clienteId', 'Todos', clientes)}
      {escolha('Posto', 'postoId', 'Todos', doCliente)}
      <CampoForm label="Pessoa">
        <CampoTexto
          type="search"
          maxLength={60}
          placeholder="Nome, matrícula ou função"
          value={grupo.busca}
          aoMudar={busca => mudar({ ...grupo, busca })}
        />
      </CampoForm>
    </>
  )
}

interface PropsDoMotivo {
  motivo: string
  mudar: (motivo: string) => void
  /**
   * Shown only as a placeholder; it never becomes the reason.
   */
  exemplo: string
  /** O botão que grava. */
  children: ReactNode
}

export const MotivoEBotao = ({ motivo, mudar, exemplo, children }: PropsDoMotivo) => (
  <div className="flex gap-3 max-sm:flex-col sm:items-end">
    <CampoForm label="Motivo" required className="min-w-0 flex-1">
      <CampoTexto maxLength={300} placeholder={exemplo} value={motivo} aoMudar={mudar} />
    </CampoForm>
    {children}
  </div>
)
