/*
 * Lists the people with access in a table with text search and filters by role, group and
 * situation. The rows pass through memoised steps: a sort by name, then the filters and the
 * search, so typing doesn't repeat the sort. The staff roster is crossed with the profiles to mark
 * those who left the company and still have access. The buttons to invite and edit appear only
 * when the parent passes both callbacks.
 */
import { Pencil, Send } from 'lucide-react'
import { useMemo } from 'react'
import { useQuadroDaEquipe } from '@/cadastro/equipe/useQuadroDaEquipe'
import { compararTexto } from '@/data/texto/basico'
import { Selo } from '@/data/ui/avisos/Selo'
import { buscarEOrdenar } from '@/data/ui/listas/busca'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import { filtrarPorValores } from '@/data/ui/listas/opcoes'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Avatar } from '@/data/ui/pagina/Avatar'
import { BotaoIcone } from '@/data/ui/pagina/Botao'
import { papeisDePessoas, rotuloDoPapel } from '@/sessao/permissoes/papeis'
import { idsDosGrupos, usuarioAtivo } from '@/sessao/permissoes/perfil'
import type { Grupo } from '@/sessao/tipos'
import type { Membro } from '../grupos/membros'
import { entradaDaPessoa } from './destinatario'
import { fichasDeQuemSaiu } from './quemSaiuDaEmpresa'

interface Props {
  usuarios: readonly Membro[]
  grupos: ReadonlyMap<string, Grupo>
  /** Só de quem administra acessos. */
  aoEditar?: (perfil: Membro) => void
  aoConvidar?: (perfil: Membro) => void
}

const SITUACOES = { ativo: 'Liberado', bloqueado: 'Bloqueado' }
/**
 * An empty value means the filter is off. The same object is the starting state, what `aoLimpar`
 * restores and the source of the field names `mudar` accepts.
 */
const SEM_FILTRO = { papel: '', grupo: '', situacao: '' }

/**
 * A profile without a role counts as `Colaborador` both in the filter and in the column, so the
 * two agree.
 */
const papelDe = (u: Membro) => u.role ?? 'Colaborador'
/**
 * The values returned must be keys of `SITUACOES`, since the filter compares them with the option
 * chosen there.
 */
const situacaoDe = (u: Membro) => (usuarioAtivo(u) ? 'ativo' : 'bloqueado')
/**
 * Keyed by the profile object: a profile replaced by a new object gets a new text, and the old
 * entry can be collected with it. A profile changed in place would keep its old text.
 */
const textosDaEntrada = new WeakMap<Membro, string>()

/** Guardado por perfil: montar o texto de milhares a cada tecla é o que faria a busca engasgar. */
function textoDaEntrada(perfil: Membro): string {
  let texto = textosDaEntrada.get(perfil)
  // Compares with `undefined` because an empty text, from a profile with neither username nor
  // e-mail, is a valid result worth keeping.
  if (texto === undefined) {
    const { usuario, email } = entradaDaPessoa(perfil)
    // Username `ana` with no e-mail gives `ana`; if the profile also has `emailPorProvar`, it
    // gives `ana · falta abrir o link do e-mail`. The table shows this text and the search reads
    // it, so a change here affects both.
    texto = [usuario, email, perfil.emailPorProvar && 'falta abrir o link do e-mail'].filter(Boolean).join(' · ')
    textosDaEntrada.set(perfil, texto)
  }
  return texto
}

export function ListaDeAcessos({ usuarios, grupos, aoEditar, aoConvidar }: Props) {
  // Kept apart from the filters: `aoLimpar` resets only the filters through `filtrar`.
  const [{ busca }, buscar] = useFiltrosDaTela({ busca: '' })
  const [filtro, filtrar] = useFiltrosDaTela(SEM_FILTRO)
  const { data: quadro } = useQuadroDaEquipe()
  const sairam = useMemo(() => fichasDeQuemSaiu(quadro), [quadro])
  // Sorts a copy, because `sort` works in place and would reorder the list owned by the parent.
  const emOrdem = useMemo(() => [...usuarios].sort((a, b) => compararTexto(a.nome, b.nome)), [usuarios])
  const achados = useMemo(() => {
    const filtrados = filtrarPorValores(emOrdem, [
      { valor: filtro.papel, de: papelDe },
      { valor: filtro.grupo, de: idsDosGrupos },
      { valor: filtro.situacao, de: situacaoDe },
    ])
    // With nothing typed, the order by name from `emOrdem` is kept. `extraDe` is what lets a
    // username or e-mail find the person, besides the name.
    return buscarEOrdenar(filtrados, busca, u => u.nome, { extraDe: textoDaEntrada, manterOrdemSemBusca: true })
  }, [emOrdem, busca, filtro])

  const colunas = useMemo((): Coluna<Membro>[] => {
    // Ids whose group isn't in the map vanish instead of leaving a gap: `sul` and `norte`, with
    // only `sul` known, give `['Sul']`.
    const gruposDe = (u: Membro) => idsDosGrupos(u).flatMap(id => grupos.get(id)?.nome ?? [])
    const daPessoa: Coluna<Membro>[] = [
      {
        key: 'nome',
        header: 'Pessoa',
        sortable: true,
        accessor: u => u.nome,
        cede: { peso: 2, minimoPx: 180 },
        render: u => (
          <span className="flex items-center gap-3">
            <Avatar nome={u.nome} />
            <span className="min-w-0 leading-5">
              <span className="block truncate font-medium text-slate-900">{u.nome}</span>
              <span className="block truncate text-xs font-normal text-slate-600">{textoDaEntrada(u)}</span>
            </span>
          </span>
        ),
      },
      { key: 'papel', header: 'Papel', sortable: true, accessor: u => rotuloDoPapel(papelDe(u)) },
      {
        key: 'grupos',
        header: 'Grupos',
        sortable: true,
        cede: { peso: 1, minimoPx: 100 },
        // Sorting uses the joined names; the dash for people without a group exists only in
        // `render`.
        accessor: u => gruposDe(u).join(', '),
        render: u => gruposDe(u).join(', ') || <span className="text-slate-500">—</span>,
      },
      {
        key: 'situacao',
        header: 'Situação',
        sortable: true,
        accessor: situacaoDe,
        // The mark for those who left shows only beside an access that is still open; a blocked
        // one gets just its own seal.
        render: u =>
          usuarioAtivo(u) ? (
            <span className="inline-flex flex-wrap gap-1">
              <Selo tom="ok">Liberado</Selo>
              {sairam.has(u.funcionarioId ?? '') && <Selo tom="grave">Saiu da empresa</Selo>}
            </span>
          ) : (
            <Selo tom="grave">Bloqueado</Selo>
          ),
      },
    ]
    // Either callback missing removes the whole column. Past this point both exist, so the buttons
    // call them without checking.
    if (!aoEditar || !aoConvidar) return daPessoa
    return [
      ...daPessoa,
      {
        key: 'acoes',
        header: <span className="sr-only">Ações</span>,
        align: 'right',
        render: u => (
          <span className="inline-flex gap-1">
            <BotaoIcone title={`Convite de acesso de ${u.nome}`} onClick={() => aoConvidar(u)}>
              <Send aria-hidden size={16} />
            </BotaoIcone>
            <BotaoIcone title={`Editar o acesso de ${u.nome}`} onClick={() => aoEditar(u)}>
              <Pencil aria-hidden size={16} />
            </BotaoIcone>
          </span>
        ),
      },
    ]
  }, [grupos, sairam, aoEditar, aoConvidar])

  // Returns a handler for one field and sends only that field, leaving the other filters to the
  // hook.
  const mudar = (campo: keyof typeof SEM_FILTRO) => (valor: string) => filtrar({ [campo]: valor })
  return (
    <div className="flex flex-col gap-3">
      <FiltrosDaLista
        busca={
          <CaixaDeBusca
            valor={busca}
            aoMudar={texto => buscar({ busca: texto })}
            placeholder="Buscar por nome, usuário ou e-mail…"
          />
        }
        mostrando={achados.length}
        total={usuarios.length}
        nomeDoItem={['pessoa', 'pessoas']}
        aoLimpar={() => filtrar(SEM_FILTRO)}
        filtros={[
          {
            rotulo: 'Papel',
            valor: filtro.papel,
            aoMudar: mudar('papel'),
            opcoes: papeisDePessoas.map(papel => ({ id: papel, nome: rotuloDoPapel(papel) })),
          },
          { rotulo: 'Grupo', valor: filtro.grupo, aoMudar: mudar('grupo'), opcoes: [...grupos.values()] },
          { rotulo: 'Situação', valor: filtro.situacao, aoMudar: mudar('situacao'), opcoes: SITUACOES },
        ]}
      />
      <DataTable
        noEndereco
        columns={colunas}
        data={achados}
        getRowId={u => u.id}
        emptyMessage="Ninguém com esses filtros."
      />
    </div>
  )
}
