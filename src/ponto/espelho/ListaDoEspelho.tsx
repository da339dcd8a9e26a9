/*
 * Lists the team's month with a summary, shortcuts, filters and search. Rows pass the shortcut,
 * client, post and signature filters, are sorted by name, and only then meet the search text
 * before reaching the table. The summary figures are counted over all rows of the month, so they
 * do not move while the user filters. Signatures are optional: without them their column and
 * filter choices are left out.
 */
import { Users } from 'lucide-react'
import { useMemo } from 'react'
import { type Mes, ultimoDiaDoMes } from '@/data/calendario/dias'
import { duracaoEmHoras } from '@/data/calendario/textos'
import { todosNaData } from '@/data/passado/passado'
import { pluralizar } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Indicadores } from '@/data/ui/graficos/Indicadores'
import { AntesDaLista } from '@/data/ui/listas/AntesDaLista'
import { textoCasa } from '@/data/ui/listas/busca'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { DataTable } from '@/data/ui/listas/DataTable'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import { ordenarLinhas } from '@/data/ui/listas/tabela'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Botao } from '@/data/ui/pagina/Botao'
import { Painel } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { opcoesDosPostos } from '@/escalas/jornada/postoComCliente'
import type { QuadroDoPonto } from '../conferir/useQuadroDoPonto'
import { COLUNAS_DO_ESPELHO, colunaDaAssinatura } from './colunas'
import { grupoDaAssinatura, type LinhaDoAcompanhamento } from './envio/acompanhamento'
import { esteveEm, type LinhaDoEspelho } from './linhasDoEspelho'

/**
 * Each id is the label shown in the summary and also the stored filter value, so renaming one
 * changes both. A balance of -1 minute counts as owing and 0 does not; someone whose month is not
 * apuravel is never counted as owing.
 */
const RECORTES: readonly { id: string; vale: (linha: LinhaDoEspelho) => boolean }[] = [
  { id: 'Com saldo devedor', vale: ({ freq }) => freq.apuravel && freq.saldoMin < 0 },
  { id: 'Com batida faltando', vale: ({ freq }) => freq.diasComBatidaFaltando.length > 0 },
  { id: 'Sem registro', vale: ({ semRegistro }) => semRegistro },
]

const NAO_ENVIADO = 'nao-enviado'
const MUDOU = 'mudou'
/**
 * Apart from the two constants, these ids must equal the groups returned by grupoDaAssinatura, or
 * the filter would match nobody. MUDOU is tested on mudaram alone, without asking for the group.
 */
const GRUPOS = [
  { id: 'assinado', nome: 'Assinado' },
  { id: 'nao-concordou', nome: 'Não concordou' },
  { id: 'pendente', nome: 'Pendente' },
  { id: NAO_ENVIADO, nome: 'Não enviado' },
  { id: MUDOU, nome: 'Mudou depois' },
]
/**
 * Serves as the starting state, as what clearing restores, and as the list of fields that filtro()
 * accepts.
 */
const SEM_FILTROS = { recorte: '', cliente: '', posto: '', assinatura: '' }

interface Props {
  mes: Mes
  linhas: readonly LinhaDoEspelho[]
  quadro: QuadroDoPonto
  /** Nulas para quem não vê as assinaturas. */
  assinaturas: ReadonlyMap<string, LinhaDoAcompanhamento> | null
  aoAbrir: (funcionarioId: string) => void
  aoEnviarDeNovo: (funcionarioIds: string[]) => void
}

export function ListaDoEspelho({ mes, linhas, quadro, assinaturas, aoAbrir, aoEnviarDeNovo }: Props) {
  const [{ busca }, buscar] = useFiltrosDaTela({ busca: '' })
  const [filtros, filtrar] = useFiltrosDaTela(SEM_FILTROS)
  const colunas = useMemo(
    () => [...COLUNAS_DO_ESPELHO, ...(assinaturas ? [colunaDaAssinatura(assinaturas)] : [])],
    [assinaturas],
  )
  // Asks for the posts on the last day of the chosen month rather than today, so an older month
  // offers the choices that belong to it.
  const postos = useMemo(
    () => opcoesDosPostos(todosNaData(quadro.postos, ultimoDiaDoMes(mes)), quadro.clientes),
    [quadro, mes],
  )
  const filtradas = useMemo(() => {
    const { recorte, cliente, posto, assinatura } = filtros
    const estaEm = ({ func }: LinhaDoEspelho, grupo: string) => {
      const enviado = assinaturas?.get(func.id)
      if (grupo === MUDOU) return !!enviado?.mudaram.length
      // Someone with no entry in the signatures falls into NAO_ENVIADO.
      return grupo === (enviado ? grupoDaAssinatura(enviado).grupo : NAO_ENVIADO)
    }
    // An empty or unknown shortcut lets every row through.
    const noRecorte = RECORTES.find(({ id }) => id === recorte)?.vale ?? (() => true)
    const passam = linhas.filter(
      linha => noRecorte(linha) && esteveEm(linha, cliente, posto) && (!assinatura || estaEm(linha, assinatura)),
    )
    return ordenarLinhas(passam, ({ func }) => func.nome)
  }, [linhas, filtros, assinaturas])
  // Runs on the already filtered and sorted rows, so typing does not repeat the work above, and
  // the order by name is kept.
  const achadas = filtradas.filter(({ func }) => textoCasa(busca, func.nome, func.cargo, func.matricula))
  // Only a finished signature whose mirror changed afterwards must be collected again. If three
  // mirrors changed and one of them is still unsigned, the notice counts two and sends those two
  // ids, while the MUDOU filter still finds all three.
  const outroAssinado = useMemo(
    () =>
      [...(assinaturas?.values() ?? [])].flatMap(({ funcionarioId, situacao, mudaram }) =>
        situacao === 'concluido' && mudaram.length ? [funcionarioId] : [],
      ),
    [assinaturas],
  )
  // Gives one filter its value and its change handler, ready to spread into the filter list; the
  // handler passes only the field that changed.
  const filtro = (campo: keyof typeof SEM_FILTROS) => ({
    valor: filtros[campo],
    aoMudar: (id: string) => filtrar({ [campo]: id }),
  })

  // Tests the unfiltered rows: an empty month gets its own panel, while filters that match nobody
  // are answered by the table's emptyMessage.
  if (!linhas.length)
    return (
      <Painel>
        <Vazio
          icone={<Users />}
          titulo="Ninguém na equipe neste mês"
          dica="Quem se cadastra em Colaboradores aparece aqui."
        />
      </Painel>
    )
  return (
    <>
      <AntesDaLista
        titulo={
          outroAssinado.length
            ? `Resumo, e ${pluralizar(outroAssinado.length, 'espelho', 'espelhos')} a assinar de novo`
            : 'Resumo'
        }
        tituloDosAvisos={`O ponto mudou depois da assinatura (${outroAssinado.length})`}
        avisos={
          outroAssinado.length > 0 && (
            <Aviso
              acoes={
                <Botao variante="escritorio" onClick={() => aoEnviarDeNovo(outroAssinado)}>
                  Enviar de novo
                </Botao>
              }
            >
              {pluralizar(outroAssinado.length, 'pessoa precisa', 'pessoas precisam')} assinar o espelho novo. O antigo
              fica guardado.
            </Aviso>
          )
        }
      >
        <Indicadores
          itens={[
            {
              rotulo: 'Horas trabalhadas',
              valor: duracaoEmHoras(linhas.reduce((soma, { trabalhadoMin }) => soma + trabalhadoMin, 0)),
            },
            ...RECORTES.map(({ id, vale }) => ({
              rotulo: id,
              valor: linhas.filter(vale).length,
              ativo: filtros.recorte === id,
              // Clicking the active shortcut again switches it off.
              aoClicar: () => filtrar({ recorte: filtros.recorte === id ? '' : id }),
            })),
          ]}
        />
      </AntesDaLista>
      <FiltrosDaLista
        busca={
          <CaixaDeBusca
            valor={busca}
            aoMudar={texto => buscar({ busca: texto })}
            placeholder="Nome, cargo ou matrícula…"
          />
        }
        filtros={[
          { rotulo: 'Cliente', opcoes: quadro.clientes, ...filtro('cliente') },
          { rotulo: 'Posto', opcoes: postos, ...filtro('posto') },
          {
            rotulo: 'Assinatura',
            opcoes: assinaturas ? GRUPOS : [],
            todos: 'Todas',
            ordenar: false,
            ...filtro('assinatura'),
          },
        ]}
        mostrando={achadas.length}
        total={linhas.length}
        nomeDoItem={['pessoa', 'pessoas']}
        extraAtivo={!!filtros.recorte}
        aoLimpar={() => filtrar(SEM_FILTROS)}
      />
      <DataTable
        noEndereco
        columns={colunas}
        data={achadas}
        getRowId={({ func }) => func.id}
        aoAbrir={({ func }) => aoAbrir(func.id)}
        emptyMessage="Ninguém neste mês com esses filtros."
      />
    </>
  )
}
