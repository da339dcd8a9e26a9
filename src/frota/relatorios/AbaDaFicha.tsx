/*
 * Shows one chosen car over a period: what is open now, costs, who used it, its uses with their
 * routes, and a timeline. AbaDaFicha holds the car and the dates as screen filters and mounts
 * Ficha once the car is found in the fleet and the period is valid. Ficha loads through
 * useFichaDoVeiculo and hands parts of the result to the blocks below it. The paper is built from
 * the same ficha and finalidades that are on screen, so both tell the same story.
 */
import { useState } from 'react'
import type { Periodo } from '@/data/calendario/dias'
import { agoraEmISO } from '@/data/calendario/fuso'
import { dataHoraBr, diaBr } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selo } from '@/data/ui/avisos/Selo'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Indicadores } from '@/data/ui/graficos/Indicadores'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { ListaDoFiltro } from '@/data/ui/listas/filtros'
import { PeriodoRapido } from '@/data/ui/listas/PeriodoRapido'
import { periodoDosUltimosDias, periodoValido } from '@/data/ui/listas/periodo'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Botao } from '@/data/ui/pagina/Botao'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { MensagemVazia, Vazio } from '@/data/ui/pagina/Vazio'
import { marcaDaIdentidade } from '@/shell/identidade/marcaDaIdentidade'
import { useIdentidadeVisual } from '@/shell/identidade/useIdentidadeVisual'
import { BotoesDoPapel } from '../BotoesDoPapel'
import type { PropsDaAba } from '../cadastrar/FrotaPage'
import { comMilhares } from '../regras/valores'
import { opcoesDosCarros } from '../regras/veiculo'
import type { UsoDoVeiculo, Veiculo } from '../tipos'
import { ROTULOS_DO_USO } from '../usos/resumo'
import { TrajetoNoUso } from '../usos/TrajetoNoUso'
import type { EventoDoVeiculo, FichaDoVeiculo } from './fichaDoVeiculo'
import { type ParaQueSeUsou, textoDaFinalidade } from './finalidades'
import { avariasEmTexto, defeitoEmTexto, papelDaFichaDoVeiculo } from './papelDaFicha'
import { emKm, emLitros, emReaisPorKm } from './textos'
import { useFichaDoVeiculo } from './useFichaDoVeiculo'

/**
 * A function rather than a constant because two columns depend on the current render: the purpose
 * is looked up in the map received, and the route button needs to know which use is open.
 */
const colunasDosUsos = (
  finalidades: ReadonlyMap<string, ParaQueSeUsou>,
  noMapa: string,
  verTrajeto: (usoId: string) => void,
): Coluna<UsoDoVeiculo>[] => [
  { key: 'saiu', header: 'Saiu', render: ({ retirada }) => (retirada ? dataHoraBr(retirada.em) : '—') },
  { key: 'voltou', header: 'Voltou', render: ({ devolucao }) => (devolucao ? dataHoraBr(devolucao.em) : '—') },
  { key: 'quem', header: 'Quem', render: ({ retirada, devolucao }) => (retirada ?? devolucao)?.motoristaNome },
  {
    key: 'para',
    header: 'Para quê',
    // A use absent from the map and a use whose purpose text comes out empty both end in the dash,
    // since || also catches an empty string.
    render: ({ id }) => {
      const dita = finalidades.get(id)
      return (dita && textoDaFinalidade(dita)) || '—'
    },
  },
  {
    key: 'km',
    header: 'Km',
    align: 'right',
    // Only null becomes a dash; a use of 0 km is a real value and is still printed as a number.
    render: ({ kmRodado }) => (kmRodado === null ? '—' : comMilhares(kmRodado)),
  },
  { key: 'situacao', header: 'Situação', render: ({ estado }) => ROTULOS_DO_USO[estado] },
  {
    key: 'trajeto',
    header: <span className="sr-only">Trajeto</span>,
    align: 'right',
    // The same button opens and closes. With use A open, clicking on B passes B's id and replaces
    // A, and clicking on B again passes an empty string, so at most one route is open at a time.
    render: ({ id }) => (
      <Botao variante="fantasma" aria-expanded={noMapa === id} onClick={() => verTrajeto(noMapa === id ? '' : id)}>
        {noMapa === id ? 'Fechar o trajeto' : 'Ver o trajeto'}
      </Botao>
    ),
  },
]

/**
 * The "nothing open" line speaks for defects and maintenance alone; the damage line follows in
 * either case, which is why the whole ficha comes in. A defect with status 'aberta' gets the
 * stronger warning, and any other status in the list gets the milder one.
 */
function AbertoAgora({ ficha }: { ficha: FichaDoVeiculo }) {
  const { defeitosAbertos } = ficha
  return (
    <Cartao>
      <CartaoTitulo>Aberto agora</CartaoTitulo>
      <ul className="flex flex-col gap-2 text-sm text-slate-700">
        {defeitosAbertos.map(defeito => (
          <li key={defeito.id}>
            <Aviso gravidade={defeito.status === 'aberta' ? 'impede' : 'atencao'}>{defeitoEmTexto(defeito)}</Aviso>
          </li>
        ))}
        {!defeitosAbertos.length && <li>Nenhum defeito ou manutenção aberta.</li>}
        <li>{avariasEmTexto(ficha)}</li>
      </ul>
    </Cartao>
  )
}

/**
 * The key joins type and id so that events of different types with the same id don't clash. When
 * dataHoraBr gives an empty text for the moment, the day alone is shown. Filtering before the join
 * keeps a missing person or detail from leaving a loose separator.
 */
const LinhaDoTempo = ({ eventos }: { eventos: readonly EventoDoVeiculo[] }) => (
  <Cartao>
    <CartaoTitulo>Linha do tempo</CartaoTitulo>
    {eventos.length ? (
      <ol className="max-h-[32rem] divide-y divide-slate-200 overflow-y-auto text-sm">
        {eventos.map(({ id, tipo, em, titulo, quem, detalhe }) => (
          <li key={`${tipo}-${id}`} className="flex flex-wrap items-baseline gap-x-3 gap-y-0.5 py-2">
            <span className="w-36 shrink-0 text-slate-600 tabular-nums">{dataHoraBr(em) || diaBr(em)}</span>
            <Selo discreto>{titulo}</Selo>
            <span className="min-w-0 flex-1 basis-56 break-words text-slate-700">
              {[quem, detalhe].filter(Boolean).join(' · ')}
            </span>
          </li>
        ))}
      </ol>
    ) : (
      <MensagemVazia message="Nada aconteceu com este carro no período." />
    )}
  </Cartao>
)

function UsosDaFicha({
  usos,
  finalidades,
}: Pick<FichaDoVeiculo, 'usos'> & { finalidades: Map<string, ParaQueSeUsou> }) {
  // Id of the use whose route is open; an empty string means none.
  const [noMapa, setNoMapa] = useState('')
  // Derived on each render instead of storing the use itself, so the route always reflects the
  // current list and disappears if its use is no longer there. The key on TrajetoNoUso makes it
  // start afresh when another use is opened.
  const uso = usos.find(({ id }) => id === noMapa)
  return (
    <section className="flex flex-col gap-2">
      <h3 className="text-sm font-semibold text-slate-900">Usos do período</h3>
      <DataTable
        columns={colunasDosUsos(finalidades, noMapa, setNoMapa)}
        data={usos}
        getRowId={({ id }) => id}
        pageSize={10}
        emptyMessage="Nenhum uso no período."
      />
      {uso && <TrajetoNoUso key={uso.id} uso={uso} />}
    </section>
  )
}

function Ficha({ veiculo, periodo }: { veiculo: Veiculo; periodo: Periodo }) {
  // Both hooks must stay above the early returns, because React needs them called in the same
  // order on every render. The error is tested before loading, so a failure shows even if loading
  // is still flagged.
  const { ficha, finalidades, carregando, erro } = useFichaDoVeiculo(veiculo, periodo)
  const marca = marcaDaIdentidade(useIdentidadeVisual())
  if (erro) return <ErroComTentar mensagem={erro} />
  if (carregando) return <Esqueleto linhas={8} altura="h-12" />
  const { custo, kmRodado, motoristas } = ficha
  // Without porKm the indicator shows a dash and says there were no km. The maintenance note
  // compares with > 0 so that a count of zero yields false, which prints nothing, instead of "0
  // sem custo lançado".
  const { porKm, manutencaoSemCusto } = custo
  return (
    <>
      <div className="flex flex-wrap gap-2">
        <BotoesDoPapel
          oQue="a ficha do veículo"
          arquivo={`ficha-${veiculo.placa}-${periodo.de}-a-${periodo.ate}.pdf`}
          montar={() => papelDaFichaDoVeiculo({ ficha, veiculo, finalidades, marca, emitidoEm: agoraEmISO() })}
        />
      </div>
      <Indicadores
        itens={[
          {
            rotulo: 'Km no período',
            valor: kmRodado === null ? '—' : comMilhares(kmRodado),
            apoio: `km atual ${comMilhares(veiculo.kmAtual)}`,
          },
          { rotulo: 'Combustível', valor: formatarCentavos(custo.combustivelCentavos), apoio: emLitros(ficha.litros) },
          {
            rotulo: 'Manutenção',
            valor: formatarCentavos(custo.manutencaoCentavos),
            apoio: manutencaoSemCusto > 0 && `${manutencaoSemCusto} sem custo lançado`,
          },
          {
            rotulo: 'Custo por km',
            valor: porKm ? emReaisPorKm(porKm.totalCentavos) : '—',
            apoio: porKm ? undefined : 'sem km no período',
          },
        ]}
      />
      <AbertoAgora ficha={ficha} />
      {motoristas.length > 0 && (
        <Cartao>
          <CartaoTitulo>Quem usou</CartaoTitulo>
          <ul className="flex flex-wrap gap-x-6 gap-y-1 text-sm text-slate-700">
            {motoristas.map(({ uid, nome, usos, km }) => (
              <li key={uid || nome}>
                <b className="font-medium text-slate-900">{nome}</b> {usos} {usos === 1 ? 'uso' : 'usos'}
                {km !== null && `, ${emKm(km)}`}
              </li>
            ))}
          </ul>
        </Cartao>
      )}
      <UsosDaFicha usos={ficha.usos} finalidades={finalidades} />
      <LinhaDoTempo eventos={ficha.linhaDoTempo} />
    </>
  )
}

/**
 * Shared by both filter hooks below, which keep different fields under it: the period's dates and
 * the car.
 */
const LISTA = 'ficha'

export function AbaDaFicha({ frota: { veiculos } }: PropsDaAba) {
  const [periodo, setPeriodo] = useFiltrosDaTela(periodoDosUltimosDias(30), LISTA)
  const [{ carro }, filtrar] = useFiltrosDaTela({ carro: '' }, LISTA)
  // Nothing chosen, or an id that has left the fleet, gives undefined and leads to the prompt to
  // choose a car. Keying Ficha by the vehicle id remounts it on a change of car, so an open route
  // doesn't carry over to the next one.
  const veiculo = veiculos.find(({ id }) => id === carro)
  return (
    <div className="flex flex-col gap-4">
      <ListaDoFiltro
        rotulo="Carro"
        valor={carro}
        todos="Escolha o carro"
        aoMudar={novo => filtrar({ carro: novo })}
        opcoes={opcoesDosCarros(veiculos)}
        className="sm:w-64"
      />
      <PeriodoRapido valor={periodo} aoMudar={setPeriodo} />
      {!veiculo ? (
        <Vazio
          titulo="Escolha um carro"
          dica="A ficha reúne os usos, o combustível, a manutenção e o custo por km dele."
        />
      ) : periodoValido(periodo) ? (
        <Ficha key={veiculo.id} veiculo={veiculo} periodo={periodo} />
      ) : (
        <Aviso>Escolha as duas datas do período.</Aviso>
      )}
    </div>
  )
}
