/*
 * Shows the people of the company with their eSocial situation, and lets whoever may act generate
 * admissions or mark them as already with the government. The list comes from usePessoasDaEmpresa
 * and passes through the group filter and then the search before reaching the table. The two
 * actions work on different sets: generating takes everyone who is ready, while marking takes the
 * people ticked. The open card depends on the "pessoa" parameter of the address, so opening and
 * closing it go through central.abrirAba.
 */
import { useState } from 'react'
import { useSearchParams } from 'react-router'
import { diaBr } from '@/data/calendario/textos'
import { useDoc } from '@/data/leituras/ganchos'
import { normalizarTexto } from '@/data/texto/basico'
import { Selo } from '@/data/ui/avisos/Selo'
import { useToast } from '@/data/ui/avisos/toasts'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { CaixaDaLinha } from '@/data/ui/listas/CaixaDaLinha'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { listaDasOpcoes } from '@/data/ui/listas/opcoes'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { useFiltrosDaTela, useVistaDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { useMarcados } from '@/data/ui/listas/useMarcados'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { matriculaNoEsocial } from '../admissao/contrato'
import type { PropsDaAba } from '../central/useCentral'
import { oQueFaltaParaGerar } from '../porGerar'
import { CartaoDaPessoa } from './cartao/CartaoDaPessoa'
import { gerarAdmissoesEmLote, marcarAdmissaoNoGoverno } from './lote/admissoesEmLote'
import { type GrupoDePessoas, type PessoaDaLista, usePessoasDaEmpresa } from './lote/usePessoasDaEmpresa'

/**
 * Supplies both the filter options and their labels. "todas" is not a group that a person can
 * have; doGrupo treats it as no filter.
 */
const GRUPOS: Record<GrupoDePessoas | 'todas', string> = {
  todas: 'Todas',
  faltando: 'Falta dado',
  prontas: 'Prontas',
  enviadas: 'Com admissão',
  fora: 'Fora',
}

/** À admissão; ou, de quem já a tem, ao que mudou desde então. */
function oQueFalta({ grupo, pendencias, porGerar }: PessoaDaLista): string {
  // Only what blocks the admission counts here, not mere warnings. With three blocking pendencies
  // the cell shows the first and "(e mais 2)"; with none, or for another group, it falls back to
  // the events still to be generated.
  const [primeira, ...outras] = grupo === 'faltando' ? pendencias.filter(uma => uma.gravidade === 'impede') : []
  if (!primeira) return porGerar.map(oQueFaltaParaGerar).join(' ')
  return `${primeira.oQueFalta}${outras.length ? ` (e mais ${outras.length})` : ''}`
}

const COLUNAS: Coluna<PessoaDaLista>[] = [
  { key: 'nome', header: 'Pessoa', sortable: true, accessor: ({ ficha }) => ficha.nome },
  { key: 'matricula', header: 'Matrícula', accessor: ({ ficha }) => matriculaNoEsocial(ficha) ?? '—' },
  {
    key: 'admissao',
    header: 'Admissão',
    sortable: true,
    // The accessor hands over the date as stored, and render only changes how it is shown, with a
    // dash when there is nothing to show.
    accessor: p => p.ficha.admissao,
    render: p => diaBr(p.ficha.admissao) || '—',
  },
  { key: 'estado', header: 'No eSocial', render: ({ tom, rotulo }) => <Selo tom={tom}>{rotulo}</Selo> },
  { key: 'falta', header: 'O que falta', accessor: oQueFalta, cede: { peso: 2, minimoPx: 160 } },
]

/**
 * The one rule for who can be ticked, shared by the checkbox in the row, the mark-all line and the
 * final selection. Change it here, or the three will disagree.
 */
const podeSerMarcada = ({ jaNoGoverno, grupo }: PessoaDaLista) => !jaNoGoverno && grupo !== 'fora'

export function AbaPessoas({ central }: PropsDaAba) {
  const [avisar, { ator }, [endereco]] = [useToast(), useAuth(), useSearchParams()]
  const { pessoas, carregando, erro } = usePessoasDaEmpresa(central)
  // Read by id and apart from the list, so the card can open for someone whom the current filter
  // hides.
  const { data: aberta } = useDoc('funcionarios', endereco.get('pessoa'))
  const [{ busca }, filtrar] = useFiltrosDaTela({ busca: '' })
  const [grupo, setGrupo] = useVistaDaTela('grupo', GRUPOS)
  const [conferindo, setConferindo] = useState(false)
  const marcados = useMarcados()
  // These returns come after all the hooks, as React needs the same hooks to be called in the same
  // order on each render.
  if (erro) return <ErroComTentar mensagem={mensagemDeErro(erro, 'ler as pessoas desta empresa')} />
  if (carregando) return <Esqueleto linhas={8} />

  // Also gives the number beside each filter option. It ignores the search, so those numbers stay
  // put while someone types.
  const doGrupo = (qual: string) => pessoas.filter(pessoa => qual === 'todas' || pessoa.grupo === qual)
  // The name and the matrícula go through the same normalisation below, so both sides are compared
  // in the same form. A search with only spaces ends up empty and filters nothing.
  const procurado = normalizarTexto(busca).trim()
  const aVista = doGrupo(grupo).filter(
    ({ ficha }) =>
      !procurado || normalizarTexto(`${ficha.nome} ${matriculaNoEsocial(ficha) ?? ''}`).includes(procurado),
  )
  // Goes over the whole company, not just the rows in view, so the actions do not depend on the
  // filter or the search.
  const fichasDe = (vale: (pessoa: PessoaDaLista) => boolean) => pessoas.filter(vale).map(({ ficha }) => ficha)
  // A ticked person stays chosen after a filter hides the row. The rule is applied again because
  // someone may stop being eligible after the tick was made.
  const escolhidas = fichasDe(pessoa => marcados.ids.has(pessoa.ficha.id) && podeSerMarcada(pessoa))
  // The ticks play no part here: the generate button takes everyone who is ready.
  const prontos = fichasDe(({ pronto }) => pronto)
  // Marking all reaches only the eligible people in view, and on every page of the table, since
  // aVista is not yet paginated. It replaces the previous selection, including ticks on hidden
  // rows.
  const marcaveis = aVista.filter(podeSerMarcada).map(({ ficha }) => ficha.id)
  // Built inside the component because its cells need the current ticks; it joins the columns only
  // for those who may act.
  const escolha: Coluna<PessoaDaLista> = {
    key: 'escolha',
    header: 'Escolher',
    render: pessoa =>
      podeSerMarcada(pessoa) && (
        <CaixaDaLinha rotulo={`Escolher ${pessoa.ficha.nome}`} {...marcados.marca(pessoa.ficha.id)} />
      ),
  }
  // The flag disables the button while the batch runs, which prevents a second click. It is
  // cleared in finally, so a failure does not leave the button locked.
  async function gerar() {
    setConferindo(true)
    await gerarAdmissoesEmLote({ ...central, avisar }, prontos).finally(() => setConferindo(false))
  }
  // The selection setter goes along as aoSobrar, so the batch can rewrite the ticks. An empty name
  // also falls back to 'DP', since || is used and not ??.
  const marcar = () =>
    marcarAdmissaoNoGoverno(
      { ...central, avisar, informadoPor: ator?.nome || 'DP', aoSobrar: marcados.definir },
      escolhidas,
    )

  // The mark-all box also tests the length because every returns true for an empty list. The key
  // on the card makes React start it afresh for another person, so no open panel carries over.
  // Closing it opens the tab again without the person.
  return (
    <SecaoDaPagina className="flex flex-col gap-3">
      <div data-sem-aviso className="flex flex-wrap items-center gap-3">
        <CaixaDeBusca
          valor={busca}
          aoMudar={texto => filtrar({ busca: texto })}
          placeholder="Nome ou matrícula"
          className="min-w-48 flex-1"
        />
        <Segmentos
          rotulo="Situação no eSocial"
          valor={grupo}
          aoMudar={setGrupo}
          opcoes={listaDasOpcoes(GRUPOS).map(({ id, nome }) => ({ id, nome: `${nome} (${doGrupo(id).length})` }))}
        />
      </div>
      {central.podeAgir && (
        <div data-sem-aviso className="flex flex-wrap items-center gap-3">
          <LinhaDeMarcar
            className="mr-auto"
            disabled={!marcaveis.length}
            checked={marcaveis.length > 0 && marcaveis.every(id => marcados.ids.has(id))}
            aoMudar={todas => marcados.definir(todas ? marcaveis : [])}
          >
            Marcar todas da lista
          </LinhaDeMarcar>
          <Botao variante="secundario" disabled={!escolhidas.length} onClick={marcar}>
            Admissão já no governo{escolhidas.length > 0 && ` (${escolhidas.length})`}
          </Botao>
          <Botao disabled={conferindo || !prontos.length} onClick={gerar}>
            {conferindo ? 'Conferindo…' : 'Gerar as admissões (S-2200)'}
          </Botao>
        </div>
      )}
      <DataTable
        noEndereco
        columns={central.podeAgir ? [...COLUNAS, escolha] : COLUNAS}
        data={aVista}
        getRowId={({ ficha }) => ficha.id}
        pageSize={25}
        aoLimpar={busca ? () => filtrar({ busca: '' }) : undefined}
        emptyMessage="Ninguém nesta lista. Mude a busca ou o filtro."
        aoAbrir={({ ficha }) => central.abrirAba('pessoas', { pessoa: ficha.id })}
      />
      {aberta && (
        <CartaoDaPessoa
          key={aberta.id}
          f={aberta}
          pelaLotacao={pessoas.some(({ ficha, pelaLotacao }) => ficha.id === aberta.id && pelaLotacao)}
          central={central}
          aoFechar={() => central.abrirAba('pessoas')}
        />
      )}
    </SecaoDaPagina>
  )
}
