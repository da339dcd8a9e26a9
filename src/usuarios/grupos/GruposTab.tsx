/*
 * Shows the permission groups as cards, with search once there are enough of them, and opens an
 * editor to create or change one. The groups come from the 'grupos' collection and the people from
 * a prop; the two meet in a lookup from group id to members that feeds the cards, the editor and
 * the deletion. The id held in aberto decides whether the editor is mounted and for which group.
 * Deleting checks scope, asks, and then writes, all inside gravar, which turns failures into a
 * phrase.
 */
import { recusarSe } from '@nuvem/comum/erros'
import { Pencil, Plus, Trash2, UsersRound } from 'lucide-react'
import { useMemo, useState } from 'react'
import { motivoDaRecusa } from '@/data/gravacao/mudancasDaEdicao'
import { useCollection } from '@/data/leituras/ganchos'
import { compararTexto } from '@/data/texto/basico'
import { Selo } from '@/data/ui/avisos/Selo'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { buscarEOrdenar } from '@/data/ui/listas/busca'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { ListaLonga } from '@/data/ui/listas/ListaLonga'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { recusaPorAlcance } from '@/sessao/permissoes/alcance'
import type { Grupo } from '@/sessao/tipos'
import { administraAcessos } from '../pessoas/administra'
import { MudancaPelaMetade } from '../pessoas/mudarPerfis'
import { EditorDeGrupo } from './EditorDeGrupo'
import { excluirGrupo } from './gravarGrupo'
import { type Membro, membrosPorGrupo, sairDoGrupo } from './membros'

/**
 * With 8 groups a sentence still stands where the search box would be; the ninth brings the box.
 */
const SEM_BUSCA = 8
const NOMES_A_VISTA = 8
/**
 * One shared array stands for an empty membership, so a group with nobody in it passes the same
 * reference on each render instead of a new [].
 */
const NINGUEM: readonly Membro[] = []

/** Os grupos de permissões; quem não administra acessos os lê sem botões. */
export function GruposTab({ usuarios }: { usuarios: readonly Membro[] }) {
  // The raw error goes to the console, and the user gets the most specific phrase there is: the
  // reason of a refusal, then the message of a change that stopped halfway, then a general
  // failure.
  const { gravar } = useGravacao({
    frase(erro) {
      console.error('[grupos]', erro)
      return motivoDaRecusa(erro) ?? (erro instanceof MudancaPelaMetade ? erro.message : 'Erro ao excluir grupo.')
    },
  })
  const { ator } = useAuth()
  const administra = administraAcessos(ator)
  const { data, carregando, erro: falha, semAcesso } = useCollection('grupos')
  const [{ busca }, filtrar] = useFiltrosDaTela({ busca: '' }, 'grupos')
  /** O id do grupo aberto; "" para um novo. */
  const [aberto, setAberto] = useState<string | null>(null)
  // A group without members may have no entry in this map, which is why the lookups by group id
  // fall back to NINGUEM.
  const membros = useMemo(() => membrosPorGrupo(usuarios), [usuarios])
  // Copied before sorting because sort works in place and would reorder the array that belongs to
  // the collection hook.
  const grupos = useMemo(() => [...data].sort((a, b) => compararTexto(a.nome, b.nome)), [data])
  const achados = useMemo(
    () => buscarEOrdenar(grupos, busca, g => g.nome, { extraDe: g => g.descricao, manterOrdemSemBusca: true }),
    [grupos, busca],
  )
  // Null has two causes: a new group, where aberto is "", and an id that is no longer in data. The
  // condition around the editor tells them apart, so a group that vanishes while open closes its
  // editor instead of turning it into a form for a new one.
  const emEdicao = grupos.find(g => g.id === aberto) ?? null

  // Resolves to the success phrase, or to null when the user declines; errors are left to rise to
  // gravar, whose frase words them.
  async function excluir(grupo: Grupo): Promise<string | null> {
    const dele = membros.get(grupo.id) ?? NINGUEM
    // Builds each profile as it would be after leaving, since the scope check has to judge the
    // result and not the present state. Someone in ['b', 'a'] who loses 'a' is checked as being in
    // ['b'].
    const semOGrupo = dele.map(membro => ({ ...membro, ...sairDoGrupo(membro, grupo.id) }))
    // Scope is checked before the question, so nobody is asked to confirm a deletion that would
    // then be refused.
    recusarSe(recusaPorAlcance(ator, semOGrupo, grupos))
    const confirmou = await pedirConfirmacao({
      titulo: `Excluir o grupo ${grupo.nome}?`,
      tom: 'perigo',
      mensagem: dele.length
        ? `${dele.length} membro(s) saem dele e ficam com o que têm por si e pelos outros grupos.`
        : 'Ninguém está neste grupo.',
      aviso: dele.length
        ? 'Quem só tinha limites por este grupo (empresas, casas, telas) passa a ver tudo o que o papel permite.'
        : undefined,
      confirmar: 'Excluir grupo',
    })
    if (!confirmou) return null
    // Takes the same list that was counted in the question, so the people announced are the people
    // changed.
    await excluirGrupo(grupo.id, dele)
    return 'Grupo excluído.'
  }

  // Is false for those who do not administer access, and React draws nothing for false, so both
  // places that use it need no check of their own.
  const botaoDeNovo = administra && (
    <Botao icone={<Plus aria-hidden size={16} />} onClick={() => setAberto('')}>
      Novo grupo
    </Botao>
  )
  // These returns must stay below all the hooks, which React needs in the same order on each
  // render. Lack of access is tested before failure, so it gets a plain notice and not the retry
  // offer.
  if (carregando) return <Esqueleto linhas={4} altura="h-24" />
  if (semAcesso) return <Vazio titulo={semAcesso} />
  if (falha) return <ErroComTentar mensagem={mensagemDeErro(falha, 'ler os grupos')} />
  return (
    <div className="flex flex-col gap-4">
      {grupos.length > 0 && (
        <div className="flex flex-wrap items-center justify-between gap-3">
          {grupos.length > SEM_BUSCA ? (
            <CaixaDeBusca
              valor={busca}
              aoMudar={texto => filtrar({ busca: texto })}
              placeholder="Buscar grupo…"
              className="max-w-md"
            />
          ) : (
            <p className="text-slate-600">Um grupo dá às pessoas o mesmo nível, telas e limites de uma vez.</p>
          )}
          {botaoDeNovo}
        </div>
      )}
      {grupos.length === 0 && (
        <Vazio
          icone={<UsersRound />}
          titulo="Nenhum grupo ainda"
          dica="Um grupo junta nível, telas, ações e empresas. Quem entra nele recebe tudo de uma vez, e uma mudança no grupo vale para todos."
          acao={botaoDeNovo}
        />
      )}
      {grupos.length > 0 && achados.length === 0 && (
        <Vazio titulo="Nenhum grupo com esse nome" aoLimpar={() => filtrar({ busca: '' })} />
      )}
      <ListaLonga
        itens={achados}
        idDe={g => g.id}
        alturaDoItem={170}
        className="grid gap-3 pb-3 md:grid-cols-2 xl:grid-cols-3"
      >
        {grupo => (
          <CartaoDoGrupo
            grupo={grupo}
            membros={membros.get(grupo.id) ?? NINGUEM}
            aoEditar={administra ? () => setAberto(grupo.id) : undefined}
            aoExcluir={administra ? () => gravar(() => excluir(grupo), '', grupo.id) : undefined}
          />
        )}
      </ListaLonga>
      {aberto !== null && (aberto === '' || emEdicao) && (
        <EditorDeGrupo
          key={aberto}
          grupo={emEdicao}
          usuarios={usuarios}
          membros={membros.get(aberto) ?? NINGUEM}
          aoFechar={() => setAberto(null)}
        />
      )}
    </div>
  )
}

/**
 * The card knows nothing about permissions: a missing callback is what hides its button.
 */
interface PropsDoCartao {
  grupo: Grupo
  membros: readonly Membro[]
  aoEditar?: () => void
  aoExcluir?: () => void
}

function CartaoDoGrupo({ grupo, membros, aoEditar, aoExcluir }: PropsDoCartao) {
  const { nome, descricao, role, permissoes = {} } = grupo
  const modulos = permissoes.modulos?.length ?? 0
  // Counts what is explicitly granted: { a: true, b: false } gives 1, as a denial is also a stored
  // entry.
  const acoes = Object.values(permissoes.acoes ?? {}).filter(pode => pode === true).length
  // With 11 members, 8 names are followed by +3; with 8 or fewer this is zero or negative and no
  // suffix appears.
  const outros = membros.length - NOMES_A_VISTA
  return (
    <article className="cartao flex h-full flex-col gap-3">
      <div className="flex items-start gap-2">
        <div className="min-w-0 flex-1">
          <h3 className="font-semibold break-words text-slate-900">{nome}</h3>
          {descricao && <p className="text-slate-600">{descricao}</p>}
        </div>
        {aoExcluir && (
          <BotaoIcone title="Excluir grupo" className="-mt-1.5 -mr-1.5" onClick={aoExcluir}>
            <Trash2 aria-hidden size={16} />
          </BotaoIcone>
        )}
      </div>
      <p className="flex flex-wrap gap-1.5">
        {role && (
          <Selo tom="info" semPonto>
            nível: {role}
          </Selo>
        )}
        <Selo semPonto>{membros.length} membro(s)</Selo>
        <Selo semPonto>{modulos ? `${modulos} módulo(s)` : 'todos os módulos'}</Selo>
        <Selo semPonto>{acoes} ação(ões)</Selo>
      </p>
      {membros.length > 0 && (
        <p className="text-xs leading-5 text-slate-600">
          {membros
            .slice(0, NOMES_A_VISTA)
            .map(m => m.nome)
            .join(', ')}
          {outros > 0 && ` +${outros}`}
        </p>
      )}
      {aoEditar && (
        <Botao
          variante="secundario"
          className="mt-auto self-start"
          icone={<Pencil aria-hidden size={14} />}
          onClick={aoEditar}
        >
          Editar grupo e membros
        </Botao>
      )}
    </article>
  )
}
