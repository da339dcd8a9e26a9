/*
 * Shows the stock movements of a period, with totals, filters, a table and a CSV export. The
 * period decides what is loaded; the filter then narrows those rows in memory, and the totals, the
 * table and the export all work from the narrowed list. The id of the open document is kept in the
 * same filter state, so clicking a row sets that field and closing the detail empties it.
 */
import { useMemo } from 'react'
import { hoje } from '@/data/calendario/fuso'
import { exportarCsv } from '@/data/csv/csv'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Indicadores } from '@/data/ui/graficos/Indicadores'
import { AntesDaLista } from '@/data/ui/listas/AntesDaLista'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { DataTable } from '@/data/ui/listas/DataTable'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import { PeriodoRapido, usePeriodoRapido } from '@/data/ui/listas/PeriodoRapido'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { BotaoDeExportar } from '@/data/ui/pagina/BotaoDeExportar'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { useAuth } from '@/sessao/contexto'
import { motivoDoErro } from '@/sessao/erros/frases'
import { useMovimentosDoPeriodo } from '../dados/leiturasDoAlmox'
import { podeVerValoresDoAlmox } from '../dados/podeVerValoresDoAlmox'
import { dinheiroDoAlmox } from '../itens/textosDoItem'
import type { PropsDaAbaDoAlmox } from '../pagina/abas'
import { rotuloDoTipo, TIPOS_DE_MOVIMENTO } from '../saldos/vocabulario'
import type { MovimentoDoAlmoxarifado } from '../tiposDoMaterial'
import { colunasDosMovimentos } from './colunasDosMovimentos'
import { linhasDoCsvDeMovimentos, valorDoMovimento } from './csvDosMovimentos'
import { DetalheDoDocumento } from './DetalheDoDocumento'
import { destinosDosMovimentos, filtrarMovimentos, SEM_FILTRO } from './filtrarMovimentos'

/**
 * Built once from the keys of the vocabulary. The filter passes ordenar as false so that this
 * order is kept.
 */
const TIPOS = Object.keys(TIPOS_DE_MOVIMENTO).map(id => ({ id, nome: rotuloDoTipo(id) }))

/**
 * A movement without a value adds 0 to the sum, so one missing price does not spoil the total.
 */
const valorDe = (movimentos: readonly MovimentoDoAlmoxarifado[]): string =>
  dinheiroDoAlmox(movimentos.reduce((soma, movimento) => soma + (valorDoMovimento(movimento) ?? 0), 0))

/** O livro do estoque: cada entrada e saída, com o saldo que ficou. */
export function AbaMovimentos({ cadastro }: PropsDaAbaDoAlmox) {
  const { ator } = useAuth()
  const [periodo, setPeriodo] = usePeriodoRapido()
  // filtrar takes just the fields that change. Besides the visible filters, the state holds
  // documento, the id of the document whose detail is open.
  const [filtro, filtrar] = useFiltrosDaTela(SEM_FILTRO)
  const { data, carregando, erro } = useMovimentosDoPeriodo(periodo)
  // One permission governs the money in the totals, in the table columns and in the exported file.
  // Pass it on to each new place that shows values.
  const veValores = podeVerValoresDoAlmox(ator)
  const { itensPorId, locais } = cadastro
  // Memoised on data and filtro, so a render caused by something else does not filter the period
  // again.
  const visiveis = useMemo(() => filtrarMovimentos(data, filtro), [data, filtro])
  // Taken from the whole period, not from the visible rows; otherwise choosing one destination
  // would remove the others from the list.
  const destinos = useMemo(() => destinosDosMovimentos(data), [data])
  // The sign of delta separates entries from exits, and a delta of 0 falls in neither. The cards
  // count movements, not units: deltas of 10, -4 and -1 show 1 entry and 2 exits.
  const entraram = visiveis.filter(({ delta }) => delta > 0)
  const sairam = visiveis.filter(({ delta }) => delta < 0)

  // Below the filters an error takes precedence, then the skeleton, which needs loading and no
  // rows, so rows already held stay on screen during a new read. The detail sits outside that
  // choice and can be open even when its rows are not listed. Its key is the document id, so
  // changing document mounts it afresh.
  return (
    <>
      <AntesDaLista>
        <Indicadores
          itens={[
            { rotulo: 'Entradas', valor: entraram.length, apoio: veValores && valorDe(entraram) },
            { rotulo: 'Saídas', valor: sairam.length, apoio: veValores && valorDe(sairam) },
            { rotulo: 'Estornos', valor: visiveis.filter(({ estorno }) => estorno).length },
          ]}
        />
      </AntesDaLista>
      <FiltrosDaLista
        periodo={<PeriodoRapido valor={periodo} aoMudar={setPeriodo} />}
        busca={
          <CaixaDeBusca
            valor={filtro.busca}
            aoMudar={busca => filtrar({ busca })}
            placeholder="Item, documento ou pessoa…"
          />
        }
        filtros={[
          { rotulo: 'Tipo', valor: filtro.tipo, aoMudar: tipo => filtrar({ tipo }), opcoes: TIPOS, ordenar: false },
          {
            rotulo: 'Destino',
            valor: filtro.destino,
            // Sends only its own field. Clearing is different: it sends the whole SEM_FILTRO but
            // puts documento back, so resetting the filters does not close an open detail.
            aoMudar: destino => filtrar({ destino }),
            opcoes: destinos,
          },
          {
            rotulo: 'Almoxarifado',
            valor: filtro.localId,
            aoMudar: localId => filtrar({ localId }),
            opcoes: locais,
          },
        ]}
        aoLimpar={() => filtrar({ ...SEM_FILTRO, documento: filtro.documento })}
        mostrando={visiveis.length}
        total={data.length}
        nomeDoItem={['movimento', 'movimentos']}
        acoes={
          // No celular a busca precisa da linha.
          <span className="max-sm:hidden">
            <BotaoDeExportar
              exportar={() =>
                exportarCsv(
                  linhasDoCsvDeMovimentos(visiveis, { itensPorId, locais, veValores }),
                  `movimentos-almoxarifado-${periodo.de}-a-${periodo.ate}-gerado-${hoje()}`,
                )
              }
            />
          </span>
        }
      />
      {erro ? (
        <ErroComTentar mensagem={`Não consegui ler os movimentos: ${motivoDoErro(erro)}.`} />
      ) : carregando && !data.length ? (
        <Esqueleto linhas={8} altura="h-12" />
      ) : (
        <DataTable
          noEndereco
          columns={colunasDosMovimentos({ itensPorId, locais, veValores })}
          data={visiveis}
          getRowId={({ id }) => id}
          aoAbrir={({ documentoId }) => filtrar({ documento: documentoId })}
          classeDaLinha={({ estorno }) => estorno && 'bg-amber-50!'}
          emptyMessage={data.length ? 'Nenhum movimento com estes filtros.' : 'Nada entrou nem saiu neste período.'}
        />
      )}
      {filtro.documento && (
        <DetalheDoDocumento
          key={filtro.documento}
          id={filtro.documento}
          cadastro={cadastro}
          aoFechar={() => filtrar({ documento: '' })}
        />
      )}
    </>
  )
}
