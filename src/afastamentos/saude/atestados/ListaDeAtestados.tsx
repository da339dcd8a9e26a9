/*
 * Lists the health certificates that touch a chosen period, with filters, and opens one in a
 * window. Absence records are read with a margin around the period, grouped into certificates, and
 * then cut back to those that belong to the period and the company. Each row carries its person
 * and pending matters, so that columns and filters work from the row alone. The filters act in
 * memory on those rows, without a new reading.
 */
import { onde } from '@nuvem/cliente/banco'
import { useMemo, useState } from 'react'
import { useAcidentes } from '@/afastamentos/ausencias/useAcidentes'
import { empresaNoMes } from '@/cadastro/contrato/empresaDeOrigem'
import { useOcorrencias } from '@/cadastro/equipe/useOcorrencias'
import type { Funcionario } from '@/cadastro/tipos'
import { type Periodo, somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { AUSENCIAS } from '@/data/gravacao/ausencias'
import { semColecao } from '@/data/leituras/referencias'
import { AvisoEmLinha } from '@/data/ui/avisos/Aviso'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { textoCasa } from '@/data/ui/listas/busca'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import { PeriodoRapido, usePeriodoRapido } from '@/data/ui/listas/PeriodoRapido'
import { periodoValido } from '@/data/ui/listas/periodo'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { MAXIMO_DE_DIAS_DA_AUSENCIA } from '@/escalas/jornada/ausenciasPorDia'
import { useEmpresa } from '@/sessao/empresa'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { duracaoDoAtestado, SeloDoAtestado } from './DadosDoAtestado'
import {
  agruparAtestados,
  ehDeSaude,
  type GrupoDeAtestado,
  HORAS_PARA_ENTREGAR,
  type PendenciaDoAtestado,
  pendenciasDoAtestado,
  periodoDoAtestado,
  SITUACOES_DO_ATESTADO,
} from './grupoDeAtestado'
import { JanelaDoAtestado } from './JanelaDoAtestado'

/**
 * Person and pending matters are resolved when the row is built; the list never holds a
 * certificate whose person was not found.
 */
type Linha = GrupoDeAtestado & { pessoa: Funcionario; pendencias: PendenciaDoAtestado[] }

const COLUNAS: Coluna<Linha>[] = [
  {
    key: 'pessoa',
    header: 'Pessoa',
    sortable: true,
    accessor: ({ pessoa }) => pessoa.nome,
    render: ({ pessoa }) => (
      <>
        <span className="block">{pessoa.nome}</span>
        <span className="block text-xs font-normal text-slate-600">{pessoa.cargo}</span>
      </>
    ),
  },
  { key: 'tipo', header: 'Tipo', sortable: true, accessor: ({ rotulo }) => rotulo },
  { key: 'de', header: 'Período', sortable: true, accessor: ({ de }) => de, render: periodoDoAtestado },
  {
    key: 'dias',
    header: 'Duração',
    align: 'right',
    sortable: true,
    // Certificates in hours count as zero days, so ascending order puts them ahead of those
    // lasting one day or more.
    accessor: l => (l.horas ? 0 : l.dias),
    render: duracaoDoAtestado,
  },
  { key: 'situacao', header: 'Situação', render: ({ situacao }) => <SeloDoAtestado situacao={situacao} /> },
  {
    key: 'pendencias',
    header: 'Pendências',
    sortable: true,
    // Sorting goes by the number of pending matters, not by their text.
    accessor: ({ pendencias }) => pendencias.length,
    render: ({ pendencias }) => (
      <div className="max-w-48 whitespace-normal 2xl:max-w-sm">
        {pendencias.length
          ? pendencias.map(({ chave, texto }) => <AvisoEmLinha key={chave}>{texto}</AvisoEmLinha>)
          : '—'}
      </div>
    ),
  },
]

/**
 * The keys must equal the key of each pending matter, because the filter compares the two
 * directly; one that matches nothing would leave the list empty.
 */
const PENDENCIAS = {
  'a-conferir': 'A conferir',
  'sem-comprovante': 'Sem comprovante',
  'fora-do-prazo': 'Fora do prazo',
  'acidente-sem-cat': 'Acidente sem CAT',
}
/**
 * Empty text means no restriction in every field. The same object is both the initial state and
 * what the clear button restores.
 */
const SEM_FILTRO = { busca: '', situacao: '', motivo: '', pendencia: '' }

/** Os que tocam o período, inteiros. Um período que chega até hoje traz também os que ainda vão começar. */
function useAtestados(periodo: Periodo, pessoas: ReadonlyMap<string, Funcionario>) {
  const { de, ate } = periodo
  // The margin on both sides brings in the days of certificates that cross an edge of the period,
  // so they are grouped whole. With a maximum of 30 days, a period starting on 2024-03-31 would
  // read from 2024-03-01. An invalid period replaces the collection with an empty reference
  // instead of querying with bad dates.
  const { data, carregando, erro } = useOcorrencias(
    periodoValido(periodo) ? AUSENCIAS : semColecao,
    onde('data', '>=', somarDias(de, -MAXIMO_DE_DIAS_DA_AUSENCIA)),
    onde('data', '<=', somarDias(ate, MAXIMO_DE_DIAS_DA_AUSENCIA)),
  )
  const acidentes = useAcidentes(data, { desde: somarDias(de, -MAXIMO_DE_DIAS_DA_AUSENCIA) })
  const { pertenceEmpresa } = useEmpresa()
  const linhas = useMemo(() => {
    const ateHoje = ate >= hoje()
    // Returning an empty array from flatMap drops the certificate, so filtering and building the
    // row happen in one pass.
    return agruparAtestados(data.filter(ehDeSaude)).flatMap((atestado): Linha | [] => {
      const pessoa = pessoas.get(atestado.funcionarioId)
      // For a period of 2024-03-01 to 2024-03-31, a certificate from 02-27 to 03-02 stays because
      // it ends after the start. One beginning on 04-02 stays only if today is 03-31 or earlier.
      if (!pessoa || atestado.ate < de || (atestado.de > ate && !ateHoje)) return []
      // The company is that of the month in which the certificate begins, so one that crosses a
      // transfer belongs entirely to the company where it started.
      if (!pertenceEmpresa(empresaNoMes(pessoa, atestado.de.slice(0, 7)))) return []
      return { ...atestado, pessoa, pendencias: pendenciasDoAtestado(atestado, HORAS_PARA_ENTREGAR, acidentes) }
    })
  }, [data, pessoas, pertenceEmpresa, de, ate, acidentes])
  return { linhas, carregando, erro }
}

interface Props {
  /** De todas as empresas: num posto trabalha gente de mais de uma, e quem se transferiu deixou atestados na outra. */
  pessoas: ReadonlyMap<string, Funcionario>
}

export function ListaDeAtestados({ pessoas }: Props) {
  const [periodo, setPeriodo] = usePeriodoRapido(90)
  const { linhas, carregando, erro } = useAtestados(periodo, pessoas)
  const [filtro, filtrar] = useFiltrosDaTela(SEM_FILTRO)
  // Holds the row as it was when clicked; the window reads the complete certificate again by its
  // group id.
  const [aberto, setAberto] = useState<GrupoDeAtestado | null>(null)
  const escolha = (campo: keyof typeof filtro) => ({
    valor: filtro[campo],
    aoMudar: (valor: string) => filtrar({ [campo]: valor }),
  })
  // One option per reason, since the map keeps a single entry for each key. It is built from all
  // the rows and not the visible ones, so choosing a type does not remove the others from the
  // menu.
  const tipos = [...new Map(linhas.map(({ motivo, rotulo }) => [motivo, { id: motivo, nome: rotulo }])).values()]
  // A row must pass every filter. Pairing the empty text with the row's own value accepts both "no
  // filter" and an exact match: with the filter on "aceito", a received certificate fails and an
  // accepted one passes.
  const visiveis = linhas.filter(
    ({ situacao, motivo, pendencias, pessoa }) =>
      ['', situacao].includes(filtro.situacao) &&
      ['', motivo].includes(filtro.motivo) &&
      (!filtro.pendencia || pendencias.some(({ chave }) => chave === filtro.pendencia)) &&
      textoCasa(filtro.busca, pessoa.nome, pessoa.matricula, pessoa.cargo),
  )

  return (
    <>
      <FiltrosDaLista
        periodo={<PeriodoRapido valor={periodo} aoMudar={setPeriodo} />}
        busca={<CaixaDeBusca {...escolha('busca')} placeholder="Buscar por nome, matrícula ou cargo…" />}
        filtros={[
          { rotulo: 'Situação', ...escolha('situacao'), opcoes: SITUACOES_DO_ATESTADO, todos: 'Todas', ordenar: false },
          { rotulo: 'Tipo', ...escolha('motivo'), opcoes: tipos },
          { rotulo: 'Pendência', ...escolha('pendencia'), opcoes: PENDENCIAS, todos: 'Com ou sem', ordenar: false },
        ]}
        {...(!carregando && { mostrando: visiveis.length, total: linhas.length })}
        nomeDoItem={['atestado', 'atestados']}
        deOnde="do período"
        aoLimpar={() => filtrar(SEM_FILTRO)}
      />
      {erro && <ErroComTentar mensagem={mensagemDeErro(erro, 'ler os atestados')} />}
      {carregando && <Esqueleto linhas={8} altura="h-10" />}
      {!carregando && !erro && (
        <DataTable
          noEndereco
          columns={COLUNAS}
          data={visiveis}
          getRowId={({ grupoId }) => grupoId}
          aoAbrir={setAberto}
          emptyMessage={
            linhas.length
              ? 'Nenhum atestado com esse filtro.'
              : 'Nenhum atestado neste período. Escolha outro, ou use "Registrar atestado".'
          }
        />
      )}
      {aberto && <JanelaDoAtestado daLista={aberto} pessoas={pessoas} aoFechar={() => setAberto(null)} />}
    </>
  )
}
