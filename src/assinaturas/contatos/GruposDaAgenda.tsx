/*
 * Lists the contact groups in name order and lets the user create, rename, delete and open them to
 * change who belongs. Membership lives in each contact's grupos list and not in the group, so
 * including, removing and deleting all write to contacts. The main component keeps which group is
 * open, which is in the form and which awaits confirmation to be deleted. The groups and contacts
 * themselves come from the props and are not changed locally, so what was written shows once the
 * parent passes new lists.
 */
import { tirarDaLista, unirNaLista } from '@nuvem/cliente/banco'
import { ChevronDown, ChevronUp, Pencil, Trash2 } from 'lucide-react'
import { useState } from 'react'
import { quantidadeComNome } from '@/data/calendario/textos'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { addItem, deleteItem, updateItem } from '@/data/gravacao/itens'
import { compararTexto } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { BotaoRemover } from '@/data/ui/formulario/linhas'
import { SelecaoComBusca } from '@/data/ui/formulario/Selecao'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { Janela } from '@/data/ui/janelas/Janela'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import { Painel } from '@/data/ui/pagina/Pagina'
import { MensagemVazia } from '@/data/ui/pagina/Vazio'
import type { ContatoDeAssinatura, GrupoDeContatos } from '../tipos'
import { membrosDoGrupo } from './contato'
import { JanelaDeApagar } from './JanelaDeApagar'
import { nomeDoGrupo, problemaDoGrupo } from './nomeDoGrupo'

interface PropsDosMembros {
  grupo: GrupoDeContatos
  /**
   * The whole address book, not just the members: those outside the group feed the search box.
   */
  contatos: readonly ContatoDeAssinatura[]
}

function Membros({ grupo, contatos }: PropsDosMembros) {
  // Filled by useGravacao through mostrarErro, so a failure shows inside the open panel, next to
  // the list it concerns. While it is empty, no notice is drawn.
  const [erro, setErro] = useState('')
  const { gravar, gravando } = useGravacao({ mostrarErro: setErro })
  // Sorting in place leaves the contatos prop in its order, because membrosDoGrupo returns a new
  // array from filter.
  const membros = membrosDoGrupo(contatos, grupo.id).sort((a, b) => compararTexto(a.nome, b.nome))
  // The exact complement of the members, so someone already in the group is not offered again.
  // When it is empty, the search box is not drawn.
  const deFora = contatos.filter(({ grupos }) => !grupos.includes(grupo.id))
  /** Só este grupo entra ou sai da lista do contato: o que um colega mudar nela ao mesmo tempo fica. */
  const mudar = (contatoId: string, com: boolean) =>
    gravar(
      async () => {
        // Both helpers describe a change to a single element, so the contact's current list is
        // neither read nor sent here.
        const grupos = com ? unirNaLista(grupo.id) : tirarDaLista(grupo.id)
        await updateItem('assinaturas_contatos', contatoId, { grupos })
        return ''
      },
      com ? 'pôr no grupo' : 'tirar do grupo',
    )
  return (
    <div className="flex flex-col gap-2 border-t border-slate-200 bg-slate-50 px-4 py-3 text-sm">
      {erro && (
        <Aviso gravidade="impede" papel="alert">
          {erro}
        </Aviso>
      )}
      {deFora.length > 0 && (
        <SelecaoComBusca
          aria-label="Incluir no grupo"
          buscar
          ordenar
          disabled={gravando}
          value=""
          className="max-w-md"
          vazio="+ incluir contato no grupo…"
          opcoes={deFora.map(({ id, nome, empresa }) => ({ id, nome: empresa ? `${nome} — ${empresa}` : nome }))}
          aoEscolher={id => id && void mudar(id, true)}
        />
      )}
      {membros.length ? (
        <ul aria-label={`Membros de ${grupo.nome}`}>
          {membros.map(({ id, nome, email }) => (
            <li key={id} className="flex items-center justify-between gap-2">
              <span className="min-w-0 truncate">{email ? `${nome} · ${email}` : nome}</span>
              <BotaoRemover
                rotulo="Tirar"
                aria-label={`Tirar ${nome} do grupo`}
                disabled={gravando}
                onClick={() => void mudar(id, false)}
              />
            </li>
          ))}
        </ul>
      ) : (
        <p className="text-slate-600">Ninguém neste grupo ainda.</p>
      )}
    </div>
  )
}

/**
 * Brings name and description to their stored form, with a blank description as null. It is
 * applied to the group as it was and to the typed values alike, so the two sides differ only where
 * the user changed something: a null description that became '' in the field is null again on
 * both.
 */
const comoSeGuarda = (nome: string, descricao: string) => ({
  nome: nomeDoGrupo(nome),
  descricao: descricao.trim() || null,
})

interface PropsDoFormulario {
  /** Nulo, é um grupo novo. */
  grupo: GrupoDeContatos | null
  grupos: readonly GrupoDeContatos[]
  aoFechar: () => void
}

function FormularioDoGrupo({ grupo, grupos, aoFechar }: PropsDoFormulario) {
  // The initial values are taken once, when the form mounts. Closing sets editado to null in the
  // parent and unmounts the form, so the next opening starts from the group chosen then.
  const [nome, setNome] = useState(grupo?.nome ?? '')
  const [descricao, setDescricao] = useState(grupo?.descricao ?? '')
  // The full list includes the group under edit, so its id goes along to tell it apart from the
  // others; for a new group the id is undefined.
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({ nome: problemaDoGrupo(nome, grupos, grupo?.id) }))
  const { gravar, gravando } = useGravacao()
  async function salvar() {
    if (cobrarErros()) return
    const dados = comoSeGuarda(nome, descricao)
    // An edit hands over the earlier and the new values, so that a description a colleague wrote
    // meanwhile survives when only the name was changed here. A new group has no earlier state and
    // is added whole.
    const gravado = await gravar(async () => {
      if (grupo)
        await gravarEdicao('assinaturas_grupos', grupo.id, comoSeGuarda(grupo.nome, grupo.descricao ?? ''), dados)
      else await addItem('assinaturas_grupos', dados)
      return 'Grupo salvo.'
    }, 'salvar o grupo')
    // When the save fails the form stays open with what was typed.
    if (gravado) aoFechar()
  }
  return (
    <Janela
      open
      aoFechar={aoFechar}
      title={grupo ? 'Renomear grupo' : 'Novo grupo'}
      principal={{ rotulo: 'Salvar', gravando, aoClicar: salvar }}
    >
      <div className="flex flex-col gap-4">
        <CampoForm label="Nome" required error={erros.nome}>
          <CampoTexto autoFocus maxLength={60} placeholder="Ex.: Síndicos" value={nome} aoMudar={setNome} />
        </CampoForm>
        <CampoForm label="Descrição" hint="(opcional)">
          <CampoTexto maxLength={200} value={descricao} aoMudar={setDescricao} />
        </CampoForm>
      </div>
    </Janela>
  )
}

interface Props {
  grupos: readonly GrupoDeContatos[]
  contatos: readonly ContatoDeAssinatura[]
}

export function GruposDaAgenda({ grupos, contatos }: Props) {
  // Id of the one group whose members are showing, or '' for none. As there is a single value,
  // opening a group closes the one open before.
  const [aberto, setAberto] = useState('')
  // Three states in one value: null keeps the form closed, 'novo' opens it blank, and a group
  // opens it filled in. The null that the form takes for a new group could not be used here, as it
  // already means closed.
  const [editado, setEditado] = useState<GrupoDeContatos | 'novo' | null>(null)
  // Kept as a whole group, since the question shows its name and counts its contacts before
  // anything is deleted.
  const [aApagar, setAApagar] = useState<GrupoDeContatos | null>(null)
  // Copied first, because sort works in place and the prop is read-only.
  const emOrdem = [...grupos].sort((a, b) => compararTexto(a.nome, b.nome))
  // Counted from the contacts on each render, as the group stores no number of its own that would
  // have to be kept in step.
  const quantosDe = ({ id }: GrupoDeContatos) => membrosDoGrupo(contatos, id).length

  /** Repetida, a exclusão continua de onde parou: só então o grupo some. */
  async function apagar({ id }: GrupoDeContatos) {
    // Members leave one at a time, each awaited, and the group goes last. If the third of five
    // writes fails, the error ends the loop and the group is still listed, so the deletion can be
    // asked for again. With the group deleted first, a failure would leave contacts holding the id
    // of a group that no longer exists.
    for (const membro of membrosDoGrupo(contatos, id))
      await updateItem('assinaturas_contatos', membro.id, { grupos: tirarDaLista(id) })
    await deleteItem('assinaturas_grupos', id)
    return 'Grupo apagado.'
  }

  return (
    <div className="flex flex-col gap-3">
      <Botao variante="secundario" className="self-start" onClick={() => setEditado('novo')}>
        Novo grupo
      </Botao>
      <Painel>
        {emOrdem.length ? (
          <ul aria-label="Grupos" className="divide-y divide-slate-200">
            {emOrdem.map(grupo => {
              const { id, nome, descricao } = grupo
              const estaAberto = aberto === id
              // Shared by the name and by the button beside it, so both open and close the same
              // panel.
              const alternar = () => setAberto(estaAberto ? '' : id)
              const Seta = estaAberto ? ChevronUp : ChevronDown
              return (
                <li key={id}>
                  <div className="flex flex-wrap items-center gap-2 px-4 py-2.5">
                    <div className="min-w-0 flex-1 basis-48">
                      <button
                        type="button"
                        onClick={alternar}
                        className="text-left font-medium text-marca-700 hover:underline"
                      >
                        {nome}
                      </button>
                      <p className="text-xs text-slate-600">
                        {[quantidadeComNome(quantosDe(grupo), 'membro', 'membros'), descricao]
                          .filter(Boolean)
                          .join(' · ')}
                      </p>
                    </div>
                    <Botao
                      variante="fantasma"
                      aria-expanded={estaAberto}
                      aria-label={`${estaAberto ? 'Fechar' : 'Membros de'} ${nome}`}
                      icone={<Seta aria-hidden size={16} />}
                      onClick={alternar}
                    >
                      {estaAberto ? 'Fechar' : 'Membros'}
                    </Botao>
                    <BotaoIcone title="Renomear" aria-label={`Renomear ${nome}`} onClick={() => setEditado(grupo)}>
                      <Pencil aria-hidden size={16} />
                    </BotaoIcone>
                    <BotaoIcone title="Apagar" aria-label={`Apagar ${nome}`} onClick={() => setAApagar(grupo)}>
                      <Trash2 aria-hidden size={16} />
                    </BotaoIcone>
                  </div>
                  {estaAberto && <Membros grupo={grupo} contatos={contatos} />}
                </li>
              )
            })}
          </ul>
        ) : (
          <MensagemVazia message="Nenhum grupo ainda. Crie um (ex.: “Síndicos”, “Testemunhas da sede”) e, no envio, todos entram de uma vez." />
        )}
      </Painel>
      {editado && (
        <FormularioDoGrupo
          grupo={editado === 'novo' ? null : editado}
          grupos={grupos}
          aoFechar={() => setEditado(null)}
        />
      )}
      {aApagar && (
        <JanelaDeApagar
          titulo="Apagar grupo"
          rotulo="Apagar o grupo"
          oQueSeFaz="apagar o grupo"
          apagar={() => apagar(aApagar)}
          aoFechar={() => setAApagar(null)}
        >
          {`Apagar o grupo “${aApagar.nome}”? Os ${quantidadeComNome(quantosDe(aApagar), 'contato', 'contatos')} continuam na agenda — só deixam de estar neste grupo.`}
        </JanelaDeApagar>
      )}
    </div>
  )
}
