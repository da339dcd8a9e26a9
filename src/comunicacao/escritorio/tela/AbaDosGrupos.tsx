/*
 * Lists the WhatsApp groups as cards, with a search by name and a filter for groups that have new
 * people outside. The groups arrive already joined to their audience, so filtering happens here in
 * memory. Early returns settle access, error, loading and emptiness, in that order, before the
 * list is drawn.
 */
import { useState } from 'react'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { textoCasa } from '@/data/ui/listas/busca'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { CartaoDoGrupo } from '../grupos/CartaoDoGrupo'
import type { EstadoDoConector } from '../tipos'
import type { GrupoComPublico } from './useGrupos'

interface Props {
  grupos: readonly GrupoComPublico[]
  carregando: boolean
  erro: Error | null
  /**
   * Affects the notice above the cards and nothing else: groups remain listed while the number is
   * down.
   */
  conectado: boolean
  podeCriarGrupo: boolean
  conector: EstadoDoConector | null
  pediramSair: ReadonlySet<string>
  aoAbrirConversa: (conversaId: string) => void
}

/**
 * Serves as both the starting value and what the clear button restores; an empty string means no
 * restriction.
 */
const SEM_FILTROS = { busca: '', novos: '' }
/**
 * The keys are the values the filter compares, and `sim` is also what the page's notice writes to
 * the address as `novos`.
 */
const GENTE_NOVA = { sim: 'Com gente nova fora', nao: 'Sem gente nova' }

export function AbaDosGrupos(props: Props) {
  const { grupos, carregando, erro, conectado, podeCriarGrupo, conector, pediramSair, aoAbrirConversa } = props
  const [filtros, mudar] = useFiltrosDaTela(SEM_FILTROS)
  // Id of the one open card, or empty for none. Opening another closes the former, and a second
  // tap on the same card closes it.
  const [aberto, setAberto] = useState('')
  // Both conditions must hold. A group with `publico.novos` of 2 appears under `sim`, disappears
  // under `nao`, and appears when the filter is empty.
  const visiveis = grupos.filter(
    ({ grupo, publico }) =>
      textoCasa(filtros.busca, grupo.nome) && (!filtros.novos || filtros.novos === (publico.novos > 0 ? 'sim' : 'nao')),
  )
  // Comes first because people without this right have no groups read for them, and would
  // otherwise be told to create one. The hooks stay above the returns so that they run on every
  // render.
  if (!podeCriarGrupo) return <Vazio titulo="Os grupos só aparecem a quem os cria" />
  if (erro) return <ErroComTentar mensagem={mensagemDeErro(erro, 'ler os grupos')} />
  // The skeleton is for a first load; with groups already in hand, a reload keeps the cards on
  // screen.
  if (carregando && !grupos.length) return <Esqueleto linhas={4} altura="h-16" />
  if (!grupos.length)
    return (
      <Vazio
        titulo="Nenhum grupo ainda"
        dica={'Na aba "Agenda", marque as pessoas de um posto e toque em "Criar grupo".'}
      />
    )
  return (
    <>
      <FiltrosDaLista
        busca={<CaixaDeBusca valor={filtros.busca} aoMudar={busca => mudar({ busca })} placeholder="Nome do grupo" />}
        filtros={[
          {
            rotulo: 'Gente nova',
            valor: filtros.novos,
            opcoes: GENTE_NOVA,
            todos: 'Todos os grupos',
            aoMudar: novos => mudar({ novos }),
          },
        ]}
        mostrando={visiveis.length}
        total={grupos.length}
        nomeDoItem={['grupo', 'grupos']}
        aoLimpar={() => mudar(SEM_FILTROS)}
      />
      {!conectado && (
        <p className="text-sm text-slate-600">
          O número está fora do ar: os convites esperam na fila e saem quando o computador voltar.
        </p>
      )}
      <ul className="flex flex-col gap-3">
        {visiveis.map(({ grupo, publico }) => (
          <CartaoDoGrupo
            key={grupo.id}
            grupo={grupo}
            publico={publico}
            aberto={aberto === grupo.id}
            aoAbrir={() => setAberto(aberto === grupo.id ? '' : grupo.id)}
            conector={conector}
            pediramSair={pediramSair}
            aoAbrirConversa={aoAbrirConversa}
          />
        ))}
      </ul>
      {!visiveis.length && <Vazio titulo="Nenhum grupo com estes filtros" />}
    </>
  )
}
