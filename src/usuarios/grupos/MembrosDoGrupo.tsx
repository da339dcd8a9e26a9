/*
 * Lists the members of one group, finds people to add, and applies each change as soon as it is
 * clicked. Adding, promoting, correcting the level and removing all take one path: a change object
 * is computed from the person's current profile, fazer passes it to the parent's mudar, and gravar
 * reports the outcome. The parent owns the data, so the lists follow from its usuarios and membros
 * props. The first group of a person is the principal one and gives the level; the others only add
 * to it.
 */
import { useMemo } from 'react'
import { motivoDaRecusa } from '@/data/gravacao/mudancasDaEdicao'
import { compararTexto, juntarClasses } from '@/data/texto/basico'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { ListaLonga } from '@/data/ui/listas/ListaLonga'
import { Botao } from '@/data/ui/pagina/Botao'
import { rotuloDoPapel } from '@/sessao/permissoes/papeis'
import { idsDosGrupos } from '@/sessao/permissoes/perfil'
import type { PapelBase } from '@/sessao/tipos'
import { entradaDaPessoa } from '../pessoas/destinatario'
import { BuscaDePessoas, type ItemDaBusca } from './BuscaDePessoas'
import { ehOPrincipal, entrarNoGrupo, type Membro, recebeONivel, sairDoGrupo, tornarPrincipal } from './membros'

interface Props {
  grupoId: string
  /** O nível que está no formulário, salvo ou não. */
  nivel: PapelBase | ''
  /**
   * Everyone, members included: the candidates are filtered out of this list, and incluir looks
   * people up in it.
   */
  usuarios: readonly Membro[]
  membros: readonly Membro[]
  /** Falso se quem administra desistiu ao saber o que a pessoa passaria a ver. */
  mudar: (membro: Membro, mudanca: object) => Promise<boolean>
}

/**
 * Prefers the login and falls back to the e-mail; callers filter out an empty result, so no stray
 * separator is left in the line.
 */
function quemEntraComo(membro: Membro): string {
  const { usuario, email } = entradaDaPessoa(membro)
  return usuario || email
}

/**
 * Turns a person into a search entry. Name, login, e-mail and role label are joined in busca, so
 * text from any of them can be matched, while the visible subtitle also warns that a further group
 * adds to the ones already held.
 */
const comoItem = (usuario: Membro): ItemDaBusca => {
  const { usuario: login, email } = entradaDaPessoa(usuario)
  const papel = rotuloDoPapel(usuario.role ?? 'Colaborador')
  const jaTem = idsDosGrupos(usuario).length > 0 && 'já tem grupo — este soma'
  return {
    id: usuario.id,
    titulo: usuario.nome,
    subtitulo: [quemEntraComo(usuario), jaTem].filter(Boolean).join(' · '),
    etiqueta: papel,
    busca: [usuario.nome, login, email, papel].filter(Boolean).join(' '),
  }
}

const porNome = (a: Membro, b: Membro) => compararTexto(a.nome, b.nome)

/** Entrar, sair e trocar de lugar no grupo valem na hora, sem esperar o formulário ser salvo. */
export function MembrosDoGrupo({ grupoId, nivel, usuarios, membros, mudar }: Props) {
  const notify = useToast()
  // While one change is being saved, the search and the row buttons are told so through ocupado.
  // Each change to the groups carries the whole gruposIds list, so two started from the same
  // profile could overwrite each other.
  const { gravar, gravando: ocupado } = useGravacao({
    frase(erro, senao) {
      console.error('[grupos]', erro)
      // A refusal explains itself; otherwise the phrase given by the action that failed is used.
      return motivoDaRecusa(erro) ?? senao
    },
  })
  // Leaves out devices, people already in this group and those with ativo set to false; a profile
  // without that field counts as active. Filter returns a new array, so sorting it leaves the prop
  // alone, and sorting comes before comoItem because porNome reads nome.
  const candidatos = useMemo(
    () =>
      usuarios
        .filter(u => u.role !== 'Dispositivo' && u.ativo !== false && !idsDosGrupos(u).includes(grupoId))
        .sort(porNome)
        .map(comoItem),
    [usuarios, grupoId],
  )

  const emOrdem = useMemo(() => [...membros].sort(porNome), [membros])

  // Joins mudar to gravar: true becomes the success phrase, and false, when the administrator gave
  // up, becomes null so that no success is announced.
  const fazer = (membro: Membro, mudanca: object, feito: string, senao: string) =>
    gravar(async () => ((await mudar(membro, mudanca)) ? feito : null), senao)

  function incluir(id: string) {
    const membro = usuarios.find(u => u.id === id)
    if (!membro) return
    // Checked again on the profile found by id, since adding a group twice would make no sense
    // even if the list offered it.
    if (idsDosGrupos(membro).includes(grupoId)) return notify('Já está neste grupo.')
    // An empty level in the form becomes null, meaning there is none to hand over. Someone in no
    // group who enters 'a' gets ['a'] and the level; someone in ['b'] gets ['b', 'a'] and keeps
    // the role.
    const mudanca = entrarNoGrupo(membro, grupoId, nivel || null)
    // The phrase is read from the computed change: two or more ids mean this group came in as an
    // extra.
    const frase =
      (mudanca.gruposIds?.length ?? 0) > 1
        ? 'Adicionado como grupo EXTRA — soma as casas/módulos; nível continua do grupo principal.'
        : 'Membro adicionado ao grupo.'
    void fazer(membro, mudanca, frase, 'Erro ao adicionar membro.')
  }

  return (
    <div className="flex flex-col gap-3">
      <BuscaDePessoas
        itens={candidatos}
        aoEscolher={incluir}
        ocupado={ocupado}
        placeholder="Buscar pessoa por nome, login ou papel…"
        rotuloVazio="Ninguém com esse texto fora deste grupo (quem já está aparece abaixo)."
      />
      {membros.length === 0 && <p className="text-slate-600">Ninguém neste grupo ainda.</p>}
      <ListaLonga itens={emOrdem} idDe={m => m.id} className="flex flex-col gap-1.5 pb-1.5" alturaDoItem={66}>
        {membro => (
          <LinhaDoMembro membro={membro} grupoId={grupoId} nivel={nivel || null} ocupado={ocupado} fazer={fazer} />
        )}
      </ListaLonga>
      <p className="text-xs leading-4 text-slate-600">
        Incluir/remover é aplicado na hora. A pessoa pode estar em vários grupos: o principal (o primeiro) dá o nível e
        as ações; os extras somam as casas, módulos e empresas — é assim que um gestor cuida de duas casas.
      </p>
    </div>
  )
}

interface PropsDaLinha {
  membro: Membro
  grupoId: string
  /**
   * Comes from the form and may not be saved yet, so a row can be marked as out of step with a
   * level that was only just picked.
   */
  nivel: PapelBase | null
  ocupado: boolean
  fazer: (membro: Membro, mudanca: object, feito: string, senao: string) => Promise<boolean>
}

function LinhaDoMembro({ membro, grupoId, nivel, ocupado, fazer }: PropsDaLinha) {
  const { nome, role = 'Colaborador' } = membro
  const grupos = idsDosGrupos(membro).length
  const principal = ehOPrincipal(membro, grupoId)
  // Only the principal group sets the level, so an extra one never raises this warning even when
  // the roles differ.
  const foraDoNivel = principal && recebeONivel(membro, nivel)
  // The changes are computed on each render from the current profile, and false entries are
  // skipped when drawing. Correcting needs the principal group and promoting needs an extra one,
  // so a row shows at most two buttons.
  const acoes = [
    foraDoNivel && {
      rotulo: 'Corrigir',
      mudanca: { role: nivel },
      feito: `${nome} agora é ${nivel} — já enxerga os dados do grupo.`,
      senao: 'Erro ao sincronizar.',
    },
    !principal && {
      rotulo: 'Tornar principal',
      dica: 'Nível e ações passam a vir DESTE grupo',
      mudanca: tornarPrincipal(membro, grupoId, nivel),
      feito: `Este é agora o grupo principal de ${nome}.`,
      senao: 'Erro ao sincronizar.',
    },
    {
      rotulo: 'Tirar do grupo',
      mudanca: sairDoGrupo(membro, grupoId),
      feito:
        grupos > 1
          ? 'Removido DESTE grupo — continua nos outros.'
          : 'Membro removido do grupo (o acesso volta ao padrão do papel).',
      senao: 'Erro ao remover membro.',
    },
  ]
  return (
    <div
      className={juntarClasses(
        'flex flex-wrap items-center gap-x-4 gap-y-2 rounded-lg border px-3 py-2',
        foraDoNivel ? 'border-amber-300 bg-amber-50' : 'border-slate-200',
      )}
    >
      <div className="min-w-0 flex-1 basis-52 leading-5">
        <p className="flex flex-wrap items-center gap-x-2 font-medium text-slate-900">
          {nome}
          {grupos > 1 && (
            <span className="rounded bg-slate-100 px-1.5 text-xs font-medium text-slate-700">
              {principal ? 'PRINCIPAL' : `EXTRA · ${grupos} grupos`}
            </span>
          )}
        </p>
        <p className="text-xs break-words text-slate-600">
          {[quemEntraComo(membro), rotuloDoPapel(role)].filter(Boolean).join(' · ')}
        </p>
        {foraDoNivel && (
          <p className="text-xs text-amber-900">
            ⚠ está como {rotuloDoPapel(role)}, o grupo é {nivel} — sem acesso aos dados
          </p>
        )}
      </div>
      <div className="flex flex-wrap gap-2">
        {acoes.map(
          acao =>
            acao && (
              <Botao
                key={acao.rotulo}
                variante="escritorio"
                disabled={ocupado}
                title={'dica' in acao ? acao.dica : undefined}
                onClick={() => fazer(membro, acao.mudanca, acao.feito, acao.senao)}
              >
                {acao.rotulo}
              </Botao>
            ),
        )}
      </div>
    </div>
  )
}
