/*
 * Shows the traffic fines in a filtered table, with a detail panel or a form opened from it. The
 * stored records are parsed, filtered and sorted by how pressing the driver indication is, and the
 * table receives that result. Two pieces of state decide what is open: the id of the chosen fine,
 * and whether a form is correcting it or launching a new one. The detail gives way while its own
 * fine is being corrected and returns when the form closes.
 */
import { FilePlus2 } from 'lucide-react'
import { useState } from 'react'
import { hoje } from '@/data/calendario/fuso'
import { dataHoraBr } from '@/data/calendario/textos'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Selo, type Tom } from '@/data/ui/avisos/Selo'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { textoCasa } from '@/data/ui/listas/busca'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { useAuth } from '@/sessao/contexto'
import type { PropsDaAba } from '../cadastrar/FrotaPage'
import type { MultaDeTransito } from '../tipos'
import { DetalheDaMulta } from './DetalheDaMulta'
import { FormularioDaMulta } from './FormularioDaMulta'
import { lerMulta, type PrazoDaIndicacao, prazoDaIndicacao, ROTULOS_DA_MULTA } from './multa'

/**
 * The order of these keys matters as well as their colours: URGENCIAS takes its ranking from it,
 * so moving a line reorders the list on the screen.
 */
const TONS: Readonly<Record<PrazoDaIndicacao['urgencia'], Tom>> = {
  vencida: 'grave',
  'vence-logo': 'atencao',
  'sem-prazo': 'atencao',
  'em-dia': 'info',
  resolvida: 'neutro',
}
/**
 * Object.keys keeps the order in which text keys were written, giving 'vencida' position 0 and
 * 'resolvida' position 4.
 */
const URGENCIAS = Object.keys(TONS)

/**
 * A lower number is more pressing. It is worked out against today's date, so a fine can climb the
 * list without its record changing.
 */
const urgencia = (multa: MultaDeTransito) => URGENCIAS.indexOf(prazoDaIndicacao(multa, hoje()).urgencia)

const COLUNAS: readonly Coluna<MultaDeTransito>[] = [
  { key: 'placa', header: 'Carro', sortable: true, accessor: ({ placa }) => placa },
  {
    key: 'infracao',
    header: 'Infração',
    sortable: true,
    // Sorting uses the stored moment; the formatted Brazilian date, which begins with the day,
    // would put 02/01 of one year before 03/01 of the year before.
    accessor: ({ infracaoEm }) => infracaoEm,
    render: ({ infracaoEm, auto }) => (
      <>
        {dataHoraBr(infracaoEm)}
        <span className="block text-xs text-slate-600">auto {auto}</span>
      </>
    ),
  },
  {
    key: 'condutor',
    header: 'Condutor',
    sortable: true,
    // Fines with no driver sort as empty text and so stay together, although the cell reads 'por
    // escolher'.
    accessor: ({ condutor }) => condutor?.nome ?? '',
    render: ({ condutor }) => condutor?.nome ?? 'por escolher',
  },
  {
    key: 'valor',
    header: 'Valor',
    align: 'right',
    sortable: true,
    // An unknown value sorts as zero but is shown as a dash, so it is not mistaken for a fine of
    // R$ 0,00.
    accessor: ({ valorCentavos }) => valorCentavos ?? 0,
    render: ({ valorCentavos }) => (valorCentavos === null ? '—' : formatarCentavos(valorCentavos)),
  },
  {
    key: 'prazo',
    header: 'Indicação',
    sortable: true,
    // A settled fine sorts as '9', which as text comes after a deadline such as '2026-06-10', so
    // in ascending order it falls behind those still running.
    accessor: multa => (prazoDaIndicacao(multa, hoje()).urgencia === 'resolvida' ? '9' : multa.prazoIndicacao),
    render: multa => {
      const prazo = prazoDaIndicacao(multa, hoje())
      return (
        <Selo tom={TONS[prazo.urgencia]} quebra>
          {prazo.texto}
        </Selo>
      )
    },
  },
]

/**
 * One name shared by the filters and the table; change it here and both follow.
 */
const LISTA = 'multas'
const SEM_FILTRO = { busca: '', situacao: '' }

export function AbaDeMultas({ frota: { veiculos } }: PropsDaAba) {
  const { ator } = useAuth()
  const leitura = useCollection('frota_multas')
  const { carregando, erro } = estadoDasLeituras(leitura)
  const [filtros, filtrar] = useFiltrosDaTela(SEM_FILTRO, LISTA)
  // Keeps the id and not the fine itself, so the detail shows the current record after a save and
  // closes if the fine is no longer in the reading. Empty text means none is open.
  const [aberta, setAberta] = useState('')
  // 'nova' opens an empty form, 'aberta' opens it with the fine chosen in the table, and null
  // means no form.
  const [editando, setEditando] = useState<'nova' | 'aberta' | null>(null)
  const multas = leitura.data.map(dados => lerMulta(dados, dados.id))
  // An empty situation lets each fine through. Within the same urgency the newest infraction comes
  // first: for a = 2 May and b = 1 May the second part gives 0 - 1 = -1, so a goes ahead, and
  // equal moments give 0. The filter has already made a new array, so sorting in place leaves
  // `multas` untouched.
  const visiveis = multas
    .filter(
      ({ placa, auto, condutor, situacao }) =>
        (!filtros.situacao || situacao === filtros.situacao) &&
        textoCasa(filtros.busca, placa, auto, condutor?.nome ?? ''),
    )
    .sort(
      (a, b) => urgencia(a) - urgencia(b) || Number(a.infracaoEm < b.infracaoEm) - Number(a.infracaoEm > b.infracaoEm),
    )
  // Searched in the full list, not the visible one, so changing a filter does not close the open
  // detail.
  const multa = multas.find(({ id }) => id === aberta) ?? null

  // Comes after the hooks, which React needs to run in the same order on each render.
  if (erro) return <ErroComTentar mensagem={erro} />
  return (
    <div className="flex flex-col gap-4">
      <FiltrosDaLista
        busca={
          <CaixaDeBusca
            valor={filtros.busca}
            aoMudar={busca => filtrar({ busca })}
            placeholder="Placa, auto ou condutor"
          />
        }
        mostrando={visiveis.length}
        total={multas.length}
        nomeDoItem={['multa', 'multas']}
        aoLimpar={() => filtrar(SEM_FILTRO)}
        filtros={[
          {
            rotulo: 'Situação',
            valor: filtros.situacao,
            aoMudar: situacao => filtrar({ situacao }),
            opcoes: ROTULOS_DA_MULTA,
          },
        ]}
        acoes={
          <Botao icone={<FilePlus2 aria-hidden size={16} />} onClick={() => setEditando('nova')}>
            Lançar multa
          </Botao>
        }
      />
      {carregando ? (
        <Esqueleto linhas={8} altura="h-12" />
      ) : (
        <DataTable
          noEndereco={LISTA}
          columns={COLUNAS}
          data={visiveis}
          getRowId={({ id }) => id}
          aoAbrir={({ id }) => setAberta(id)}
          emptyMessage={
            multas.length
              ? 'Nenhuma multa com estes filtros.'
              : 'Nenhuma multa lançada. Quando chegar uma notificação, lance-a aqui: o sistema procura quem dirigia e acompanha o prazo.'
          }
        />
      )}
      {multa && editando !== 'aberta' && (
        <DetalheDaMulta
          multa={multa}
          veiculo={veiculos.find(({ id }) => id === multa.veiculoId) ?? null}
          ator={ator}
          aoCorrigir={() => setEditando('aberta')}
          aoFechar={() => setAberta('')}
        />
      )}
      {editando && (
        <FormularioDaMulta
          multa={editando === 'aberta' ? multa : null}
          veiculos={veiculos}
          ator={ator}
          aoFechar={() => setEditando(null)}
        />
      )}
    </div>
  )
}
