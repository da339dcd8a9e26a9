/*
 * Shows the support team's visits to client environments for a period, with filters, totals, CSV
 * export and a printable report. The records read for the chosen clients are grouped into visits,
 * then filtered, and that filtered list feeds the cards, the table, the export and the paper
 * alike. Clients whose history could not be read travel separately in falhas, and both the screen
 * and the report name them, so a gap isn't taken for an absence of visits. Clicking a row opens
 * the changes recorded during that visit.
 */
import { Printer } from 'lucide-react'
import { useCallback, useMemo, useState } from 'react'
import { agoraEmISO } from '@/data/calendario/fuso'
import { dataHoraBr, diaBr, quantidadeComNome } from '@/data/calendario/textos'
import { exportarCsv } from '@/data/csv/csv'
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { abrirPapel } from '@/data/papel/abrir'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selo, type Tom } from '@/data/ui/avisos/Selo'
import { useToast } from '@/data/ui/avisos/toasts'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { CartaoKpi } from '@/data/ui/graficos/cartoes'
import { AntesDaLista } from '@/data/ui/listas/AntesDaLista'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import { PeriodoRapido, usePeriodoRapido } from '@/data/ui/listas/PeriodoRapido'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Botao } from '@/data/ui/pagina/Botao'
import { BotaoDeExportar } from '@/data/ui/pagina/BotaoDeExportar'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { useAuth } from '@/sessao/contexto'
import { useAmbientes } from '../console/useAmbientes'
import { descreverFiltros, filtrarVisitas, GRAVACOES, SEM_FILTRO, SEM_MOTIVO } from './filtros'
import { papelDosAcessosDoSuporte } from './papelDosAcessos'
import { linhasDaPlanilhaDoSuporte } from './planilhaDosAcessos'
import { motivosDoAcesso } from './textos'
import { useAcessosDoSuporte } from './useAcessosDoSuporte'
import {
  agruparVisitasDoSuporte,
  MOTIVO_NAO_INFORMADO,
  ondeFoi,
  pessoasDasVisitas,
  resumirVisitas,
  rotuloDaGravacao,
  SITUACOES_DA_VISITA,
  type SituacaoDaVisita,
  textoDaDuracao,
  type VisitaDoSuporte,
} from './visitas'

/**
 * Adds an option for visits with no reason, which have no entry of their own in motivosDoAcesso.
 */
const MOTIVOS = [
  ...motivosDoAcesso.map(({ id, rotulo }) => ({ id, nome: rotulo })),
  { id: SEM_MOTIVO, nome: 'Não informado' },
]
/**
 * A new visit situation won't compile until it has a tone here.
 */
const TOM_DA_SITUACAO: Record<SituacaoDaVisita, Tom> = {
  encerrada: 'ok',
  'sem-saida': 'atencao',
  'sem-entrada': 'neutro',
}

/**
 * Takes the name lookup as a parameter so that the client column sorts by the name people see
 * rather than by the id.
 */
const colunas = (nomeDoCliente: (orgId: string) => string): Coluna<VisitaDoSuporte>[] => [
  {
    key: 'entrada',
    header: 'Entrada',
    sortable: true,
    // A visit that began before the period has no entrada, so it sorts by its exit time instead.
    accessor: ({ entrada, saida }) => entrada ?? saida ?? '',
    render: ({ entrada }) => (entrada ? dataHoraBr(entrada) : 'antes do período'),
  },
  {
    key: 'cliente',
    header: 'Cliente',
    sortable: true,
    accessor: ({ orgId }) => nomeDoCliente(orgId),
    cede: { peso: 1, minimoPx: 120 },
  },
  {
    key: 'quem',
    header: 'Quem',
    sortable: true,
    accessor: ({ quemNome }) => quemNome,
    // The e-mail goes underneath only when it differs from the name; otherwise the person would
    // read the same text twice.
    render: ({ quemNome, quemEmail }) => <ComApoio apoio={[quemEmail !== quemNome && quemEmail]}>{quemNome}</ComApoio>,
  },
  {
    key: 'motivo',
    header: 'Motivo',
    accessor: ({ motivo }) => motivo ?? MOTIVO_NAO_INFORMADO,
    render: ({ motivo, detalhe }) => <ComApoio apoio={[detalhe]}>{motivo ?? MOTIVO_NAO_INFORMADO}</ComApoio>,
    cede: { peso: 2, minimoPx: 140 },
  },
  {
    key: 'duracao',
    header: 'Duração',
    align: 'right',
    sortable: true,
    // A visit without a known duration counts as -1 and sorts below one of zero minutes. On
    // screen, whenever the duration text is empty, a badge with the situation takes its place.
    accessor: ({ minutos }) => minutos ?? -1,
    render: ({ minutos, situacao }) =>
      textoDaDuracao(minutos) || (
        <Selo discreto tom={TOM_DA_SITUACAO[situacao]}>
          {SITUACOES_DA_VISITA[situacao]}
        </Selo>
      ),
  },
  {
    key: 'gravacoes',
    header: 'Gravações',
    align: 'right',
    sortable: true,
    // Returns the number of changes, so the column sorts by amount; the changes themselves appear
    // in the row detail.
    accessor: ({ alteracoes }) => alteracoes.length,
  },
]

/**
 * Each record shows its own time, or its creation time when that is empty. The old value of a
 * field is struck through, unless it was empty or already a dash, in which case a plain dash is
 * shown.
 */
const GravacoesDaVisita = ({ visita: { alteracoes } }: { visita: VisitaDoSuporte }) =>
  alteracoes.length === 0 ? (
    <p className="text-sm text-slate-600">Nenhuma gravação: a visita foi só de consulta.</p>
  ) : (
    <ul className="flex flex-col gap-2 text-sm">
      {alteracoes.map(registro => (
        <li key={registro.id}>
          <span className="text-slate-600 tabular-nums">{dataHoraBr(registro.quando || registro.criadoEm)}</span>{' '}
          <span className="font-medium">{rotuloDaGravacao(registro.acao)}</span> {ondeFoi(registro)}
          <span className="block text-slate-700">{registro.resumo}</span>
          {registro.mudancas.map(({ campo, antes, depois }) => (
            <span key={campo} className="block text-xs break-words text-slate-600">
              {campo}: {antes && antes !== '—' ? <s>{antes}</s> : '—'} → {depois || '—'}
            </span>
          ))}
        </li>
      ))}
    </ul>
  )

/** O mesmo motivo, dito uma vez: sem conexão, seriam todos os clientes. */
function ClientesNaoLidos({ falhas, nomeDoCliente, aoTentar }: PropsDasFalhas) {
  // One error box per distinct reason. Up to three clients are named; with four or more the
  // message gives just the number, so a lost connection doesn't list the whole customer base.
  return [...agruparPor(falhas, ({ motivo }) => motivo)].map(([motivo, delas]) => (
    <ErroComTentar
      key={motivo}
      aoTentar={aoTentar}
      mensagem={`Não li o histórico de ${
        delas.length > 3
          ? quantidadeComNome(delas.length, 'cliente', 'clientes')
          : delas.map(({ orgId }) => nomeDoCliente(orgId)).join(', ')
      }: ${motivo}.`}
    />
  ))
}

/**
 * Each failure pairs a client with the reason its history could not be read; the reason doubles as
 * the grouping key.
 */
interface PropsDasFalhas {
  falhas: readonly { orgId: string; motivo: string }[]
  nomeDoCliente: (orgId: string) => string
  aoTentar: () => void
}

/** Quem da equipe entrou em cada cliente, por quê, por quanto tempo e o que gravou. */
export function AcessosDoSuporte() {
  const { ator } = useAuth()
  const notificar = useToast()
  const { ambientes, erro: semAmbientes } = useAmbientes()
  const [periodo, mudarPeriodo] = usePeriodoRapido()
  const [filtro, filtrar] = useFiltrosDaTela(SEM_FILTRO)
  // Id of the single open row, or empty when none is. Clicking the open row clears it, and
  // clicking another moves it.
  const [aberta, setAberta] = useState('')
  // Stays null until the clients are known, so the reading hook can tell "not loaded yet" from "no
  // clients". The memo keeps the same array between renders while ambientes doesn't change.
  const ids = useMemo(() => ambientes?.map(({ id }) => id) ?? null, [ambientes])
  const { registros, falhas, operadora, erro, recarregar } = useAcessosDoSuporte(ids, periodo)

  const porId = useMemo(() => mapaPorId(ambientes ?? []), [ambientes])
  // A client missing from the list, or with an empty name, is shown by its id.
  const nomeDoCliente = useCallback((orgId: string) => porId.get(orgId)?.nome || orgId, [porId])
  // Grouped before filtering: the unfiltered list supplies the total, the options of the person
  // filter and the choice between the two empty messages.
  const todas = useMemo(() => agruparVisitasDoSuporte(registros ?? []), [registros])
  const visitas = useMemo(() => filtrarVisitas(todas, filtro, nomeDoCliente), [todas, filtro, nomeDoCliente])
  // Computed from the filtered visits, so the cards change together with the table.
  const resumo = resumirVisitas(visitas)
  const periodoEmTexto = `${diaBr(periodo.de)} a ${diaBr(periodo.ate)}`

  function imprimir() {
    // The report needs the operadora data, so nothing is printed while it is absent.
    if (!operadora) return
    // É a resposta a quem pergunta quem esteve no sistema dele: o que não se leu não é "nenhum acesso".
    const semLer = falhas
      .filter(({ orgId }) => !filtro.orgId || orgId === filtro.orgId)
      .map(f => nomeDoCliente(f.orgId))
    // With one client chosen, a failed read of that client blocks the report, since it would state
    // that nobody entered. With no client chosen, the report is still issued and carries an extra
    // filter line naming the unread clients. Failures of clients outside the chosen one are
    // ignored.
    if (filtro.orgId && semLer.length)
      return notificar(`Não li o histórico de ${semLer[0]}: o relatório não diria a verdade. Tente de novo.`, 'error')
    const emitidoEm = agoraEmISO()
    const html = papelDosAcessosDoSuporte({
      operadora,
      visitas,
      filtros: [
        ...descreverFiltros(filtro, periodoEmTexto, todas, nomeDoCliente),
        ...(semLer.length ? [`Sem o histórico de ${semLer.join(', ')}, que não se conseguiu ler`] : []),
      ],
      nomeDoCliente,
      dataHora: dataHoraBr,
      identificacao: filtro.orgId ? nomeDoCliente(filtro.orgId) : 'Todos os clientes',
      periodoEmTexto,
      emitidoEm,
      emitidoPor: ator?.nome ?? '',
    })
    // abrirPapel hands back a message when the paper could not be opened, and the person sees it
    // as an error toast.
    const problema = abrirPapel(html, 'o relatório')
    if (problema) notificar(problema, 'error')
  }

  // Builds the value and change handler that the five selectors share. A change sends just its own
  // field, for example { motivo: 'x' }, while clearing sends the whole SEM_FILTRO.
  const seletor = (campo: 'orgId' | 'quemUid' | 'motivo' | 'situacao' | 'gravou') => ({
    valor: filtro[campo],
    aoMudar: (valor: string) => filtrar({ [campo]: valor }),
  })
  // Either failure replaces the whole screen. A failure limited to some clients doesn't come
  // through here: it arrives in falhas and leaves the rest of the list usable.
  if (erro || semAmbientes)
    return <ErroComTentar mensagem={erro || 'Não consegui ler a lista de clientes.'} aoTentar={recarregar} />
  return (
    <>
      <PeriodoRapido valor={periodo} aoMudar={mudarPeriodo} />
      <ClientesNaoLidos falhas={falhas} nomeDoCliente={nomeDoCliente} aoTentar={recarregar} />
      <AntesDaLista>
        <div className="grid grid-cols-2 gap-3 xl:grid-cols-4">
          <CartaoKpi
            rotulo="Visitas"
            valor={resumo.visitas}
            apoio={resumo.clientes > 1 && `em ${resumo.clientes} clientes`}
          />
          <CartaoKpi
            rotulo="Tempo total"
            valor={textoDaDuracao(resumo.minutosTotais)}
            apoio={resumo.semSaida > 0 && `${resumo.semSaida} sem saída, fora da soma`}
          />
          <CartaoKpi rotulo="Pessoas da equipe" valor={resumo.pessoas} />
          <CartaoKpi
            rotulo="Visitas com gravação"
            valor={resumo.comAlteracao}
            apoio={quantidadeComNome(resumo.alteracoes, 'registro gravado', 'registros gravados')}
          />
        </div>
      </AntesDaLista>
      <FiltrosDaLista
        busca={
          <CaixaDeBusca
            valor={filtro.busca}
            aoMudar={busca => filtrar({ busca })}
            placeholder="Buscar pessoa, motivo ou registro…"
          />
        }
        filtros={[
          {
            rotulo: 'Cliente',
            ...seletor('orgId'),
            opcoes: (ambientes ?? []).map(({ id, nome }) => ({ id, nome: nome || id })),
          },
          { rotulo: 'Pessoa', ...seletor('quemUid'), opcoes: pessoasDasVisitas(todas) },
          { rotulo: 'Motivo', ...seletor('motivo'), opcoes: MOTIVOS },
          { rotulo: 'Situação', ...seletor('situacao'), opcoes: SITUACOES_DA_VISITA },
          { rotulo: 'Gravações', ...seletor('gravou'), opcoes: GRAVACOES },
        ]}
        mostrando={registros ? visitas.length : undefined}
        total={todas.length}
        nomeDoItem={['visita', 'visitas']}
        aoLimpar={() => filtrar(SEM_FILTRO)}
        acoes={
          <>
            <BotaoDeExportar
              disabled={!visitas.length}
              exportar={() =>
                exportarCsv(
                  linhasDaPlanilhaDoSuporte(visitas, nomeDoCliente, dataHoraBr),
                  `acessos_do_suporte_${periodo.de}_a_${periodo.ate}.csv`,
                )
              }
            />
            <Botao
              variante="secundario"
              icone={<Printer aria-hidden size={16} />}
              disabled={!registros}
              onClick={imprimir}
            >
              Imprimir
            </Botao>
          </>
        }
      />
      {registros ? (
        <DataTable
          noEndereco
          columns={colunas(nomeDoCliente)}
          data={visitas}
          getRowId={({ id }) => id}
          aoAbrir={({ id }) => setAberta(aberta === id ? '' : id)}
          detalheDaLinha={visita => visita.id === aberta && <GravacoesDaVisita visita={visita} />}
          emptyMessage={
            todas.length ? 'Nenhuma visita neste filtro.' : 'Ninguém da equipe entrou num cliente neste período.'
          }
        />
      ) : (
        <Esqueleto linhas={6} altura="h-12" />
      )}
      {resumo.semSaida > 0 && (
        <Aviso gravidade="info">
          “Saída não registrada”: a janela foi fechada sem “Voltar ao console”, ou a visita ainda está aberta.
        </Aviso>
      )}
    </>
  )
}
