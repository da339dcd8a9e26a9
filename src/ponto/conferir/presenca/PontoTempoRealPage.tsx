/*
 * Shows who has punched in today, live, with counters that act as filters, a search box and two
 * ways of grouping. The page picks between failure, loading, empty and the board; the board mounts
 * only once there is data. Inside it, the chosen counter narrows the people, the search narrows
 * them again, and the result feeds either one table or a card per client. Filters and the chosen
 * view come from screen hooks, and the current time comes with the live data.
 */
import { useMemo } from 'react'
import { diaNoFuso } from '@/data/calendario/fuso'
import type { Tom } from '@/data/ui/avisos/Selo'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Indicadores } from '@/data/ui/graficos/Indicadores'
import { textoCasa } from '@/data/ui/listas/busca'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { DataTable } from '@/data/ui/listas/DataTable'
import { ContagemDaLista } from '@/data/ui/listas/filtros'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { ordenarLinhas } from '@/data/ui/listas/tabela'
import { useFiltrosDaTela, useVistaDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, Painel } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { seNaoTemPosto } from '@/escalas/jornada/semPosto'
import { useAuth } from '@/sessao/contexto'
import { podeAbrir } from '@/sessao/permissoes/decidir'
import { CascoComAbas } from '../../CascoComAbas'
import { OndeDigitarBatidas } from '../../corrigir/OndeDigitarBatidas'
import { ClienteDaPresenca } from './ClienteDaPresenca'
import { colunasDaPresenca } from './colunas'
import { ORDENS_DA_PRESENCA } from './linhaDaPresenca'
import { antesDaPrimeiraEntrada, resumoDaPresenca } from './resumoDaPresenca'
import { usePresencaAoVivo } from './usePresencaAoVivo'

/**
 * Each id does three jobs: the key of a total in the summary, the value of the situacao filter and
 * the identity of the indicator. `as const` keeps the ids literal, which lets them index the
 * summary with type checking.
 */
const CONTADORES = [
  { id: 'bateram', rotulo: 'bateram ponto', tom: 'ok' },
  { id: 'atrasados', rotulo: 'atrasados', tom: 'atencao' },
  { id: 'faltando', rotulo: 'faltando', tom: 'grave' },
  { id: 'semComoConfirmar', rotulo: 'por confirmar', tom: 'atencao' },
  { id: 'aguardando', rotulo: 'aguardando', tom: 'neutro' },
] as const satisfies readonly { id: string; rotulo: string; tom: Tom }[]

/**
 * Kept apart from the counters because its people come from a list of their own and not from a
 * summary field. It shares the situacao filter with them, so choosing one replaces the other.
 */
const NO_POSTO = 'noPosto'

const VISTAS = { cliente: 'Por cliente', pessoa: 'Por pessoa' }

/** Com tão pouca gente à vista, ninguém quer abrir cliente por cliente. */
const CABEM_ABERTAS = 40

type PresencaNaTela = NonNullable<ReturnType<typeof usePresencaAoVivo>['presenca']>

/**
 * Serves as both the starting state and what the clear button restores.
 */
const SEM_FILTROS = { busca: '', situacao: '' }

function Quadro({ presenca, agora }: { presenca: PresencaNaTela; agora: number }) {
  const [{ busca, situacao }, filtrar] = useFiltrosDaTela(SEM_FILTROS)
  // A situacao that matches no counter gives undefined, so an unknown value does not filter by
  // counter.
  const contador = CONTADORES.find(({ id }) => id === situacao)?.id
  const [vista, setVista] = useVistaDaTela('ver', VISTAS)
  const { geral, pessoas, clientes, noPosto } = presenca
  const soNoPosto = situacao === NO_POSTO
  // Besides hiding the clear button, this lets clients with open places appear when none of their
  // people are listed; under a filter, a client needs at least one person found.
  const semFiltros = !contador && !soNoPosto && !busca
  const { role, permissoes, isSuperAdmin } = useAuth()
  const abreAAgenda = podeAbrir(role, 'agenda-escala', permissoes, isSuperAdmin)
  const colunas = useMemo(
    () => colunasDaPresenca(vista === 'pessoa', agora, abreAAgenda, noPosto.desdeOntem),
    [vista, agora, abreAAgenda, noPosto],
  )
  const doContador = useMemo(() => {
    // Each person is summarised alone and the counter read as yes or no. Using the same function
    // as the summaries avoids a second definition of late or missing here.
    const doDia = contador ? pessoas.filter(pessoa => resumoDaPresenca([pessoa])[contador]) : pessoas
    const contadas = soNoPosto ? noPosto.pessoas : doDia
    // Sorting matters only for the single table. The client cards take their order from their own
    // posts and use this list just to know who is visible.
    return vista === 'pessoa' ? ordenarLinhas(contadas, ORDENS_DA_PRESENCA.situacao) : contadas
  }, [pessoas, contador, soNoPosto, noPosto, vista])
  // The search runs over what the counter left, so the two add up. The size of the result also
  // decides whether the cards start open: 40 people open them, 41 leave them closed.
  const achadas = doContador.filter(linha =>
    textoCasa(busca, linha.nome, linha.cargo, linha.postoNome, linha.clienteNome),
  )
  // A set of the objects themselves, handed to the cards, which look up their own people in it.
  const visiveis = new Set(achadas)
  // Built from the day's people only; those present without an allocation today are handled below.
  const comAlguem = new Set(pessoas.filter(pessoa => visiveis.has(pessoa)).map(({ clienteId }) => clienteId))
  const doQuadro = new Set(pessoas)
  // People found who are not on the day's board can only have come from the noPosto list. They
  // belong to no client card, so without this separate table they would be counted but not seen.
  const semLotacao = achadas.filter(linha => !doQuadro.has(linha))

  return (
    <>
      <Indicadores
        itens={[
          ...CONTADORES.map(({ id, rotulo, tom }) => ({
            id,
            rotulo,
            valor: geral[id],
            ativo: contador === id,
            tom: geral[id] ? tom : undefined,
            apoio:
              id === 'bateram' &&
              (antesDaPrimeiraEntrada(geral)
                ? `de ${geral.esperados} esperados hoje`
                : `de ${geral.esperadosAteAgora} esperados até agora · ${geral.pct}%`),
            // Clicking the active indicator clears it; clicking another switches to it. The search
            // text is not part of the change.
            aoClicar: () => filtrar({ situacao: contador === id ? '' : id }),
          })),
          {
            id: NO_POSTO,
            rotulo: 'no posto',
            valor: noPosto.pessoas.length,
            ativo: soNoPosto,
            tom: noPosto.pessoas.length ? ('ok' as const) : undefined,
            apoio: noPosto.desdeOntem.size > 0 && `${noPosto.desdeOntem.size} desde ontem`,
            // The same toggle, with the value that belongs to no counter.
            aoClicar: () => filtrar({ situacao: soNoPosto ? '' : NO_POSTO }),
          },
        ]}
      />
      <div className="flex flex-wrap items-center justify-between gap-3">
        <Segmentos rotulo="Agrupar" valor={vista} opcoes={VISTAS} aoMudar={setVista} />
        <CaixaDeBusca
          valor={busca}
          aoMudar={texto => filtrar({ busca: texto })}
          placeholder="Pessoa, cargo, posto ou cliente…"
          className="w-full sm:w-80"
        />
      </div>
      <ContagemDaLista
        mostrando={achadas.length}
        total={pessoas.length}
        nome="pessoas"
        aoLimpar={semFiltros ? undefined : () => filtrar(SEM_FILTROS)}
      />
      {vista === 'pessoa' || !achadas.length ? (
        <DataTable
          noEndereco
          columns={colunas}
          data={achadas}
          getRowId={({ funcionarioId }) => funcionarioId}
          pageSize={50}
          emptyMessage="Ninguém com esses filtros."
        />
      ) : (
        <div className="flex flex-col gap-2">
          {clientes
            .filter(cliente => comAlguem.has(cliente.clienteId) || (semFiltros && cliente.postos.some(p => p.vagas)))
            .map(cliente => (
              <ClienteDaPresenca
                key={cliente.clienteId}
                cliente={cliente}
                colunas={colunas}
                visiveis={visiveis}
                desdeOntem={noPosto.desdeOntem}
                abertoDeInicio={achadas.length <= CABEM_ABERTAS}
                hoje={abreAAgenda ? diaNoFuso(agora) : null}
              />
            ))}
          {semLotacao.length > 0 && (
            <DataTable
              columns={colunas}
              data={semLotacao}
              getRowId={({ funcionarioId }) => funcionarioId}
              tituloDoGrupo={(_, anterior) => !anterior && seNaoTemPosto('Sem lotação hoje')}
            />
          )}
        </div>
      )}
    </>
  )
}

export function PontoTempoRealPage() {
  // Read here and not in Quadro, so the board's own hooks run only when presenca exists.
  const { presenca, agora, falha } = usePresencaAoVivo()

  function conteudo() {
    // A failure comes before the loading check; otherwise, with no data to show, the skeleton
    // would stay on screen and hide the message.
    if (falha) return <ErroComTentar mensagem={falha} />
    if (!presenca) return <Esqueleto linhas={7} altura="h-16" />
    // Either list is enough: with nobody allocated today, someone still at a post since yesterday
    // must open the board and not the empty notice.
    if (presenca.pessoas.length || presenca.noPosto.pessoas.length) return <Quadro presenca={presenca} agora={agora} />
    return (
      <Painel>
        <Vazio
          titulo="Ninguém lotado em um posto"
          dica={
            <>
              Lote as pessoas em Escalas & Turnos: a chegada de cada uma aparece aqui.
              <OndeDigitarBatidas />
            </>
          }
        />
      </Painel>
    )
  }

  return (
    <Pagina>
      <CascoComAbas descricao="Quem já bateu o ponto hoje, quem está atrasado e quem falta.">{conteudo()}</CascoComAbas>
    </Pagina>
  )
}
