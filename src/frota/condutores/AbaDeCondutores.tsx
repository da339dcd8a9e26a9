/*
 * Lists the people who may drive, each with the state of their driving licence today, and opens
 * the windows that edit a licence or release a pickup. useCondutores joins the users with the
 * stored licences by uid, judges each licence through situacaoDoCondutor and sorts the result. The
 * component then narrows that list by situation and name and feeds it to the table. One state
 * slot, janela, holds whichever window is open, so the two windows can never show together.
 */
import { type ReactNode, useMemo, useState } from 'react'
import { hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { compararTexto } from '@/data/texto/basico'
import { Selo } from '@/data/ui/avisos/Selo'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { textoCasa } from '@/data/ui/listas/busca'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { useAuth } from '@/sessao/contexto'
import { atorPode, temPapel } from '@/sessao/permissoes/ator'
import { QUEM_TRABALHA } from '@/sessao/permissoes/conjuntos'
import { lerCnhDoCondutor } from '../regras/cnh'
import type { CnhDoCondutor, PessoaDaFrota } from '../tipos'
import { type CondutorHoje, SITUACOES_DO_CONDUTOR, type SituacaoDoCondutor, situacaoDoCondutor } from './condutor'
import { JanelaDaCnh } from './JanelaDaCnh'
import { JanelaDeLiberar } from './JanelaDeLiberar'

interface Condutor extends CondutorHoje {
  id: string
  pessoa: PessoaDaFrota
  cnh: CnhDoCondutor | null
}

/**
 * The key order of SITUACOES_DO_CONDUTOR is the ranking: vencida is 0 and sem is 5. Reordering
 * that object changes both the sort of this list and the order of the filter's options.
 */
const ORDEM = Object.keys(SITUACOES_DO_CONDUTOR) as SituacaoDoCondutor[]

/** Quem entra no sistema para trabalhar, e quem já tem uma CNH aqui; o que está errado vem primeiro. */
function useCondutores() {
  const usuarios = useCollection('usuarios')
  const cnhs = useCollection('frota_condutores')
  const condutores = useMemo(() => {
    // The day is read once per computation, so everyone in the list is judged against the same
    // date.
    const dia = hoje()
    const porUid = mapaPorId(cnhs.data)
    // Starts with everyone who has a licence document, so a person who is inactive or has another
    // role still appears. The id stands in for a blank name.
    const pessoas = new Map(cnhs.data.map(({ id, nome }) => [id, nome || id]))
    // A user without a role counts as 'Colaborador'. Setting an existing uid again replaces the
    // name kept on the licence with the one from the user record, and adds no second row.
    for (const { id, nome, ativo, role = 'Colaborador' } of usuarios.data)
      if (ativo && (QUEM_TRABALHA as readonly string[]).includes(role)) pessoas.set(id, nome || id)
    return [...pessoas]
      .map(([uid, nome]): Condutor => {
        const guardada = porUid.get(uid)
        // Someone without a licence document gets null here and is still judged, which is how the
        // 'sem' rows come about.
        const cnh = guardada ? lerCnhDoCondutor(guardada, uid) : null
        return { id: uid, pessoa: { uid, nome }, cnh, ...situacaoDoCondutor(cnh, dia) }
      })
      .sort(
        (a, b) => ORDEM.indexOf(a.situacao) - ORDEM.indexOf(b.situacao) || compararTexto(a.pessoa.nome, b.pessoa.nome),
      )
  }, [usuarios.data, cnhs.data])
  return { condutores, ...estadoDasLeituras(usuarios, cnhs) }
}

export function AbaDeCondutores() {
  const { ator } = useAuth()
  const { condutores, carregando, erro } = useCondutores()
  const [{ busca, situacao }, filtrar] = useFiltrosDaTela({ busca: '', situacao: '' }, 'condutores')
  const [janela, setJanela] = useState<ReactNode>(null)
  const fechar = () => setJanela(null)
  // The key is the person's uid, so opening another person mounts a fresh window; JanelaDaCnh
  // copies the licence into its state only on mount.
  const abrirCnh = ({ pessoa, cnh }: Condutor) =>
    setJanela(<JanelaDaCnh key={pessoa.uid} pessoa={pessoa} cnh={cnh} aoFechar={fechar} />)

  // These early returns must stay below the hooks above, since React needs the same hooks to run
  // on each render.
  if (erro) return <ErroComTentar mensagem={erro} />
  if (carregando) return <Esqueleto linhas={6} altura="h-12" />

  // Needs both the Admin role and the right to edit; without a session actor the release button is
  // not drawn.
  const podeLiberar = !!ator && temPapel(ator, 'Admin') && atorPode(ator, 'editar')
  // Quase ninguém dirige: quem não tem CNH aqui só aparece a quem o procura.
  const aVista = (condutor: Condutor) =>
    situacao ? condutor.situacao === situacao : condutor.situacao !== 'sem' || busca.trim() !== ''
  // Both tests must pass. With no situation chosen, typing "ana" also brings in the Anas without a
  // licence; with 'vencida' chosen, the same search finds only expired ones.
  const visiveis = condutores.filter(condutor => aVista(condutor) && textoCasa(busca, condutor.pessoa.nome))
  const colunas: Coluna<Condutor>[] = [
    { key: 'nome', header: 'Pessoa', sortable: true, accessor: ({ pessoa }) => pessoa.nome },
    {
      key: 'categorias',
      header: 'Categoria',
      render: ({ cnh }) => <ComApoio apoio={[cnh?.numero]}>{cnh?.categorias || '—'}</ComApoio>,
    },
    {
      key: 'validade',
      header: 'Validade',
      sortable: true,
      accessor: ({ cnh }) => cnh?.validade,
      render: ({ cnh }) => diaBr(cnh?.validade) || '—',
    },
    {
      key: 'situacao',
      header: 'Situação',
      // The situation is renamed to qual so that it does not shadow the filter value of the same
      // name.
      render: ({ situacao: qual, veredicto, cnh }) => {
        const { rotulo, tom } = SITUACOES_DO_CONDUTOR[qual]
        return (
          <Selo tom={tom} title={veredicto.porque}>
            {qual === 'liberada' ? `${rotulo} até ${diaBr(cnh?.liberacao?.ate)}` : rotulo}
          </Selo>
        )
      },
    },
    {
      key: 'acoes',
      header: <span className="sr-only">Ações</span>,
      align: 'right',
      // No button for 'sem': situacaoDoCondutor ignores a release when there is no licence to
      // judge. The stronger button style marks the expired ones.
      render: condutor =>
        podeLiberar &&
        condutor.situacao !== 'sem' && (
          <Botao
            variante={condutor.situacao === 'vencida' ? 'secundario' : 'fantasma'}
            onClick={() =>
              setJanela(
                <JanelaDeLiberar pessoa={condutor.pessoa} hojeDiz={condutor.veredicto.porque} aoFechar={fechar} />,
              )
            }
          >
            Liberar a retirada
          </Botao>
        ),
    },
  ]
  return (
    <>
      <FiltrosDaLista
        busca={
          <CaixaDeBusca
            valor={busca}
            aoMudar={texto => filtrar({ busca: texto })}
            placeholder="Nome, também de quem ainda não tem CNH aqui…"
          />
        }
        filtros={[
          {
            rotulo: 'Situação',
            valor: situacao,
            // Clearing the choice gives an empty string, which aVista reads as no filter, and that
            // hides the 'sem' rows until something is typed in the search.
            aoMudar: valor => filtrar({ situacao: valor }),
            opcoes: ORDEM.map(id => ({ id, nome: SITUACOES_DO_CONDUTOR[id].rotulo })),
            todos: 'Com CNH cadastrada',
            ordenar: false,
          },
        ]}
        aoLimpar={() => filtrar({ situacao: '' })}
        mostrando={visiveis.length}
        total={condutores.length}
        nomeDoItem={['pessoa', 'pessoas']}
      />
      <DataTable
        noEndereco="condutores"
        columns={colunas}
        data={visiveis}
        getRowId={({ id }) => id}
        aoAbrir={abrirCnh}
        emptyMessage="Ninguém aqui. Procure a pessoa pelo nome e toque nela para cadastrar a CNH."
      />
      {janela}
    </>
  )
}
