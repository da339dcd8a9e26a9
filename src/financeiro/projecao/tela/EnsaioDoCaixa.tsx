/*
 * Shows the projected cash as a calendar, a table or a curve, with the list of movements
 * underneath, and lets the person test leaving some of them out. A change in `deFora` passes
 * through ensaiar, which recomputes the rehearsal and the projection together, so the summary, the
 * views and the list follow the same choice. The set itself belongs to the parent and is changed
 * through `alternar`. View, step, day and cell are local state and only decide what is displayed.
 */
import { useMemo, useState } from 'react'
import type { Dia } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { Botao } from '@/data/ui/pagina/Botao'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { usePlanoDeContas } from '../../plano/usePlanoDeContas'
import { fraseDoEnsaio, simularPagamentos } from '../ensaio'
import type { CaixaProjetado } from '../montarProjecao'
import type { MovimentoDeCaixa } from '../movimentos'
import { type PassoDoCaixa, type ProjecaoDeCaixa, projetarCaixa } from '../projetarCaixa'
import { quadroDoCaixa } from '../quadroDoCaixa'
import { CalendarioDoCaixa } from './CalendarioDoCaixa'
import { ListaDeMovimentos } from './ListaDeMovimentos'
import { CurvaDoSaldo, RescisoesSemValor, ResumoDoCaixa } from './ResumoDoCaixa'
import { type CelulaEscolhida, TabelaDoQuadro } from './TabelaDoQuadro'

const VISOES = { calendario: 'Calendário', quadro: 'Quadro', curva: 'Gráfico' }
const PASSOS = { dia: 'Dia', semana: 'Semana', mes: 'Mês' }

/** No mesmo dia, o que entra vem antes: o ensaio só vira o negativo no dia que termina nele. */
function ensaiar(
  { pontos, saldoInicialCentavos }: ProjecaoDeCaixa,
  deFora: ReadonlySet<string> | null,
  reservaCentavos: number,
) {
  // Sorts inside each day, so the order of the days is kept. toSorted makes a copy, which matters
  // because the points belong to the projection received from the parent.
  const movimentos = pontos.flatMap(ponto => ponto.movimentos.toSorted((a, b) => Number(b.entrada) - Number(a.entrada)))
  // With the rehearsal off, `deFora` is null and all movements count.
  const contados = movimentos.filter(({ id }) => !deFora?.has(id))
  // The simulation gets the full list plus these marks, so it can still return the movements left
  // out. The projection gets just the counted ones.
  const marcados = new Set(contados.map(({ id }) => id))
  return {
    ensaio: simularPagamentos({ movimentos, marcados, saldoInicialCentavos, reservaCentavos }),
    projecao: projetarCaixa({
      movimentos: contados,
      saldoInicialCentavos,
      de: pontos[0]!.data,
      ate: pontos.at(-1)!.data,
    }),
  }
}

interface Props {
  caixa: CaixaProjetado
  reserva: number
  /** Nulo com o ensaio desligado. */
  deFora: ReadonlySet<string> | null
  alternar: (id: string) => void
}

export function EnsaioDoCaixa({ caixa, reserva, deFora, alternar }: Props) {
  const { categorias } = usePlanoDeContas()
  const [visao, setVisao] = useState<keyof typeof VISOES>('calendario')
  const [passo, setPasso] = useState<PassoDoCaixa>('semana')
  const [esconderVazias, setEsconderVazias] = useState(true)
  // Day and cell are two separate filters for the list; when both exist, the day wins.
  const [dia, setDia] = useState<Dia | null>(null)
  const [celula, setCelula] = useState<CelulaEscolhida | null>(null)
  const { ensaio, projecao } = useMemo(() => ensaiar(caixa.projecao, deFora, reserva), [caixa, deFora, reserva])
  // Today is the first point of the projection, not the clock's date, so a projection without
  // points isn't accepted here.
  const hoje = projecao.pontos[0]!.data
  // The table is computed only while its view is open, and the null also tells the rest of the
  // component that it isn't on screen.
  const quadro = useMemo(() => {
    if (visao !== 'quadro') return null
    const nomes = new Map(categorias.map(({ id, nome }) => [id, nome]))
    // Only expenses are named by category. Other origins, and a category not found in the plan,
    // give undefined, and the table uses the label of the origin.
    const natureza = ({ origem, categoriaId = '' }: MovimentoDeCaixa) =>
      origem === 'despesa' ? nomes.get(categoriaId) : undefined
    // The spread supplies the lines and the opening balance that the table requires.
    return quadroDoCaixa({
      ...ensaio,
      passo,
      natureza,
      hoje,
      esconderVazias,
      dias: projecao.pontos.map(({ data }) => data),
    })
  }, [visao, categorias, ensaio, passo, hoje, esconderVazias, projecao])

  // The chosen cell is kept as keys rather than as an object, so after a recalculation it is
  // looked up again with fresh values. If the row or the column no longer exists, nothing is
  // selected.
  const fileira = quadro && [...quadro.entradas, ...quadro.saidas].find(({ chave }) => chave === celula?.fileira)
  // Both a closed table and a missing column give -1, and index -1 of the cells is undefined,
  // which leads the list back to all movements.
  const coluna = quadro?.colunas.findIndex(({ chave }) => chave === celula?.coluna) ?? -1
  const daCelula = fileira?.celulas[coluna]?.linhas
  const linhas = dia ? ensaio.linhas.filter(({ movimento }) => movimento.data === dia) : (daCelula ?? ensaio.linhas)
  const semODia = daCelula ? `${fileira.rotulo} · ${quadro?.colunas[coluna]?.rotulo}` : 'Próximos movimentos'

  // The day is cleared because only the calendar can choose it, and it would keep filtering the
  // list in the other views. The cell can stay: it has no effect without the table and is found
  // again when the table returns.
  function mudarDeVisao(nova: typeof visao) {
    setVisao(nova)
    setDia(null)
  }

  return (
    <>
      <ResumoDoCaixa {...caixa} projecao={projecao} reserva={reserva} />
      {deFora && (
        <Aviso gravidade="info" papel="status">
          <b>Ensaio.</b> {fraseDoEnsaio(ensaio)}
        </Aviso>
      )}
      <RescisoesSemValor rescisoes={caixa.rescisoes} />
      <Cartao className="flex flex-col gap-4">
        <div className="flex flex-wrap items-center gap-3">
          <Segmentos rotulo="Visão" valor={visao} opcoes={VISOES} aoMudar={mudarDeVisao} />
          {visao !== 'calendario' && (
            <Segmentos rotulo="Agrupar por" valor={passo} opcoes={PASSOS} aoMudar={setPasso} />
          )}
          {quadro && (
            <LinhaDeMarcar checked={esconderVazias} aoMudar={setEsconderVazias}>
              Esconder colunas vazias{quadro.colunasEscondidas > 0 && ` (${quadro.colunasEscondidas})`}
            </LinhaDeMarcar>
          )}
        </div>
        {visao === 'calendario' && (
          <CalendarioDoCaixa projecao={projecao} hoje={hoje} escolhido={dia} aoEscolher={setDia} />
        )}
        {visao === 'curva' && <CurvaDoSaldo projecao={projecao} reserva={reserva} passo={passo} />}
        {quadro && <TabelaDoQuadro quadro={quadro} escolhida={celula} aoEscolher={setCelula} />}
      </Cartao>
      {(!quadro || daCelula) && (
        <Cartao>
          <CartaoTitulo
            acoes={
              dia && (
                <Botao variante="fantasma" onClick={() => setDia(null)}>
                  ← ver todos os próximos
                </Botao>
              )
            }
          >
            {dia ? `Movimentos de ${diaBr(dia)}` : semODia}
          </CartaoTitulo>
          <ListaDeMovimentos
            linhas={linhas}
            inteira={!!(dia || daCelula)}
            ensaio={deFora && { reservaCentavos: reserva, alternar: dia ? undefined : alternar }}
          />
        </Cartao>
      )}
    </>
  )
}
