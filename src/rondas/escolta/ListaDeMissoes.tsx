/*
 * Lists the escort missions under their filters, with the alerts still open placed before them.
 * Missions and alerts come from two separate reads with separate error messages, so a failure in
 * one does not hide the other. The month goes into the reading of the missions, while the status
 * and the search text narrow in memory what was read. Alerts are split by whether somebody has
 * taken them on, and both groups share the same permission and the same lookup of mission codes.
 */
import { onde } from '@nuvem/cliente/banco'
import { dataHoraBr } from '@/data/calendario/textos'
import { useCollection } from '@/data/leituras/ganchos'
import { Selo } from '@/data/ui/avisos/Selo'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { AntesDaLista } from '@/data/ui/listas/AntesDaLista'
import { textoCasa } from '@/data/ui/listas/busca'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { CampoDeFiltro, FiltrosDaLista } from '@/data/ui/listas/filtros'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { CampoMes } from '@/data/ui/mes/CampoMes'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { normalizarAlerta } from './normalizar'
import { AlertasAbertos } from './seguir/AlertasAbertos'
import type { AlertaDeEscolta, Escolta, LugarDaEscolta } from './tipos'
import { useEscoltas } from './useEscoltas'
import { ROTULOS_DO_STATUS, TOM_DO_STATUS } from './vocabulario'

/**
 * The || operator lets an empty name fall through to the address, and an empty address to the
 * dash; ?? would stop at the empty string.
 */
const lugar = ({ nome, endereco }: LugarDaEscolta): string => nome || endereco || '—'

const COLUNAS: readonly Coluna<Escolta>[] = [
  { key: 'codigo', header: 'Missão', sortable: true, accessor: ({ codigo }) => codigo },
  { key: 'cliente', header: 'Cliente', sortable: true, accessor: ({ clienteNome }) => clienteNome },
  {
    key: 'saida',
    header: 'Saída',
    sortable: true,
    // The accessor keeps the stored value and render produces the text to read, so the order of
    // the rows need not depend on how a date is written out.
    accessor: ({ saidaPrevista }) => saidaPrevista,
    render: ({ saidaPrevista }) => dataHoraBr(saidaPrevista),
  },
  {
    key: 'caminho',
    header: 'Caminho',
    cede: { peso: 1, minimoPx: 160 },
    render: ({ origem, destino }) => `${lugar(origem)} → ${lugar(destino)}`,
  },
  {
    key: 'situacao',
    header: 'Situação',
    sortable: true,
    // The accessor gives the label rather than the status code, so the value of the column matches
    // the word on the badge. The alert count is display only.
    accessor: ({ status }) => ROTULOS_DO_STATUS[status],
    render: ({ status, alertasAbertos }) => (
      <span className="flex flex-wrap gap-1">
        <Selo tom={TOM_DO_STATUS[status]}>{ROTULOS_DO_STATUS[status]}</Selo>
        {alertasAbertos > 0 && (
          <Selo tom="grave">{alertasAbertos === 1 ? '1 alerta' : `${alertasAbertos} alertas`}</Selo>
        )}
      </span>
    ),
  },
]

interface Props {
  podeAgir: boolean
  aoAbrir: (id: string) => void
}

export function ListaDeMissoes({ podeAgir, aoAbrir }: Props) {
  // An empty string means that filter is off. For the month, empty is a view of its own, the one
  // the field calls "Ainda abertas".
  const [filtros, mudar] = useFiltrosDaTela({ busca: '', situacao: '', mes: '' })
  const { escoltas, codigoDe, carregando, erro } = useEscoltas(filtros.mes)
  // The condition is on the closing time still being blank, so an alert leaves this read once that
  // time is written.
  const lidos = useCollection('escoltas_alertas', onde('encerradoEm', '==', ''))
  const alertas = lidos.data.map(alerta => normalizarAlerta(alerta, alerta.id))
  // No celular, o que vem antes da lista fica recolhido: o que ninguém assumiu tem de estar à vista.
  const semNinguem = alertas.filter(({ assumidoEm }) => !assumidoEm)
  // Tests the same field as the group above with the opposite sense, so an open alert lands in
  // exactly one of the two groups.
  const assumidos = alertas.filter(({ assumidoEm }) => assumidoEm)
  const dosAlertas = {
    podeAgir,
    missaoDe: ({ escoltaId }: AlertaDeEscolta) => codigoDe(escoltaId),
  }
  // Both conditions must hold. The names of the crew are searched along with the code and the
  // client, so typing a guard's name finds the missions that person is on.
  const achadas = escoltas.filter(
    escolta =>
      (!filtros.situacao || escolta.status === filtros.situacao) &&
      textoCasa(filtros.busca, escolta.codigo, escolta.clienteNome, ...escolta.equipe.map(({ nome }) => nome)),
  )
  // An error takes precedence over loading, and the table comes after both. Its empty message
  // looks at escoltas, not achadas: with 8 missions read and none matching, it points to the
  // filters; with none read, it suggests creating the first.
  return (
    <>
      {lidos.erro && <ErroComTentar mensagem={mensagemDeErro(lidos.erro, 'ler os alertas das escoltas')} />}
      {semNinguem.length > 0 && <AlertasAbertos alertas={semNinguem} {...dosAlertas} />}
      {assumidos.length > 0 && (
        <AntesDaLista>
          <AlertasAbertos alertas={assumidos} {...dosAlertas} />
        </AntesDaLista>
      )}
      <FiltrosDaLista
        busca={
          <CaixaDeBusca
            valor={filtros.busca}
            aoMudar={busca => mudar({ busca })}
            placeholder="Buscar missão, cliente ou pessoa…"
          />
        }
        filtros={[
          {
            rotulo: 'Situação',
            valor: filtros.situacao,
            aoMudar: situacao => mudar({ situacao }),
            ordenar: false,
            opcoes: ROTULOS_DO_STATUS,
          },
        ]}
        mostrando={achadas.length}
        total={escoltas.length}
        nomeDoItem={['missão', 'missões']}
        extraAtivo={!!filtros.mes}
        aoLimpar={() => mudar({ busca: '', situacao: '', mes: '' })}
      >
        <CampoDeFiltro nome="Saída em">
          <CampoMes vazio="Ainda abertas" valor={filtros.mes} aoMudar={mes => mudar({ mes })} />
        </CampoDeFiltro>
      </FiltrosDaLista>
      {erro ? (
        <ErroComTentar mensagem={mensagemDeErro(erro, 'ler as escoltas')} />
      ) : carregando ? (
        <Esqueleto linhas={5} altura="h-12" />
      ) : (
        <DataTable
          noEndereco
          columns={COLUNAS}
          data={achadas}
          getRowId={({ id }) => id}
          aoAbrir={({ id }) => aoAbrir(id)}
          emptyMessage={
            escoltas.length ? 'Nenhuma missão com estes filtros.' : 'Nenhuma escolta ainda. Comece por "Nova missão".'
          }
        />
      )}
    </>
  )
}
