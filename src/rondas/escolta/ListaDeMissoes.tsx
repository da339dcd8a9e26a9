import { onde } from '@nuvem/cliente/banco'
import { dataHoraBr } from '@/data/calendario/textos'
import { useCollection } from '@/data/leituras/ganchos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selo } from '@/data/ui/avisos/Selo'
import { AntesDaLista } from '@/data/ui/listas/AntesDaLista'
import { textoCasa } from '@/data/ui/listas/busca'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { normalizarAlerta } from './normalizar'
import { AlertasAbertos } from './seguir/AlertasAbertos'
import type { Escolta, LugarDaEscolta } from './tipos'
import type { useEscoltas } from './useCadastrosDaEscolta'
import { ROTULOS_DO_STATUS, TOM_DO_STATUS } from './vocabulario'

const ABERTAS = 'abertas'
const aindaSegue = ({ status, baixa }: Escolta): boolean =>
  status === 'planejada' || status === 'em_rota' || status === 'entregue' || (status === 'encerrada' && !baixa)

const lugar = ({ nome, endereco }: LugarDaEscolta): string => nome || endereco || '—'

const COLUNAS: readonly Coluna<Escolta>[] = [
  { key: 'codigo', header: 'Missão', sortable: true, accessor: ({ codigo }) => codigo },
  { key: 'cliente', header: 'Cliente', sortable: true, accessor: ({ clienteNome }) => clienteNome },
  {
    key: 'saida',
    header: 'Saída',
    sortable: true,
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

interface Props extends ReturnType<typeof useEscoltas> {
  podeAgir: boolean
  aoAbrir: (id: string) => void
}

export function ListaDeMissoes({ escoltas, loading, error, podeAgir, aoAbrir }: Props) {
  const [filtros, mudar] = useFiltrosDaTela({ busca: '', situacao: ABERTAS })
  const { data: alertasCrus } = useCollection('escoltas_alertas', onde('encerradoEm', '==', ''))
  const alertas = alertasCrus.map(alerta => normalizarAlerta(alerta, alerta.id))
  const achadas = escoltas.filter(
    escolta =>
      (!filtros.situacao ||
        (filtros.situacao === ABERTAS ? aindaSegue(escolta) : escolta.status === filtros.situacao)) &&
      textoCasa(filtros.busca, escolta.codigo, escolta.clienteNome, ...escolta.equipe.map(({ nome }) => nome)),
  )
  return (
    <>
      {alertas.length > 0 && (
        <AntesDaLista>
          <AlertasAbertos
            alertas={alertas}
            podeAgir={podeAgir}
            missaoDe={({ escoltaId }) => escoltas.find(({ id }) => id === escoltaId)?.codigo ?? ''}
          />
        </AntesDaLista>
      )}
      <FiltrosDaLista
        busca={
          <CaixaDeBusca
            valor={filtros.busca}
            onChange={busca => mudar({ busca })}
            placeholder="Buscar missão, cliente ou pessoa…"
          />
        }
        filtros={[
          {
            rotulo: 'Situação',
            valor: filtros.situacao,
            onChange: situacao => mudar({ situacao }),
            ordenar: false,
            opcoes: [
              { id: ABERTAS, nome: 'Ainda abertas' },
              ...Object.entries(ROTULOS_DO_STATUS).map(([id, nome]) => ({ id, nome })),
            ],
          },
        ]}
        mostrando={achadas.length}
        total={escoltas.length}
        nomeDoItem={['missão', 'missões']}
        onLimpar={() => mudar({ busca: '', situacao: '' })}
      />
      {error && <Aviso gravidade="impede">{mensagemDeErro(error, 'ler as escoltas')}</Aviso>}
      {loading ? (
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
