/*
 * Lays out the figures of the goods as cards, boxes of slices and a list of coming due dates. It
 * calculates almost nothing: the numbers arrive ready in indicadores, and this code picks, groups
 * and words them. A click on a slice hands the whole slice to aoAbrir, so the caller can open the
 * list behind that number, while a click on a due date opens a single good through aoAbrirBem.
 */
import type { ReactNode } from 'react'
import { diaBr } from '@/data/calendario/textos'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Selo } from '@/data/ui/avisos/Selo'
import { Indicadores } from '@/data/ui/graficos/Indicadores'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import type { Ativo } from '../tipos'
import type { FatiaDoAcervo, IndicadoresDoAcervo } from './indicadoresDoAcervo'
import { ListaDeFatias } from './ListaDeFatias'

interface Props {
  indicadores: IndicadoresDoAcervo
  aoAbrir: (fatia: FatiaDoAcervo) => void
  aoAbrirBem: (ativo: Ativo) => void
}

/**
 * The titled frame shared by the boxes below, which keeps their headings at the same level and
 * style.
 */
const Quadro = ({ titulo, children }: { titulo: string; children: ReactNode }) => (
  <SecaoDaPagina>
    <h3 className="mb-2 text-sm font-semibold text-slate-900">{titulo}</h3>
    {children}
  </SecaoDaPagina>
)

/**
 * Says how many goods a sum leaves out, so that a total with gaps is not read as complete. Zero
 * gives an empty text, and the card then has nothing to add.
 */
const foraDaConta = (quantos: number, porque: string): string =>
  quantos ? `fora ${pluralizar(quantos, 'bem', 'bens')} ${porque}` : ''

/**
 * Limit of rows drawn, not of what is counted: with 15 due dates the box shows 12 and closes with
 * 'E mais 3.'.
 */
const VENCIMENTOS_A_VISTA = 12

/**
 * Words the distance in days: -3 gives 'vencido há 3 dia(s)', 0 gives 'vence hoje' and 5 gives 'em
 * 5 dia(s)'.
 */
const emQuantosDias = (dias: number): string => {
  // The negative case must be settled first, since the sign is flipped here and the return below
  // assumes zero or more.
  if (dias < 0) return `vencido há ${-dias} dia(s)`
  return dias === 0 ? 'vence hoje' : `em ${dias} dia(s)`
}

export function PainelDoAcervo({ indicadores, aoAbrir, aoAbrirBem }: Props) {
  // porSituacao, onde and porTipo are already lists of slices and go straight to ListaDeFatias.
  // porTipo is used twice, once measured by count and once by valorCentavos.
  const { carteira, saude, porSituacao, onde, porTipo, vencimentos } = indicadores
  // These are single slices, each with its own filter, so they are gathered into arrays below; the
  // order in those arrays is the order they are handed over. vencidos and vencendo are separate
  // slices, unlike vencimentos, where overdue and coming dates share one list and the sign of dias
  // tells them apart.
  const { parados, perdas, semFoto, semNota, semValor, semSerie, semEtiqueta, vencendo, vencidos } = indicadores
  return (
    <>
      <Indicadores
        itens={[
          {
            rotulo: 'Custaram',
            valor: formatarCentavos(carteira.aquisicaoCentavos),
            apoio: foraDaConta(carteira.semValor, 'sem valor'),
          },
          {
            rotulo: 'Valem hoje',
            valor: formatarCentavos(carteira.valorContabilCentavos),
            apoio: foraDaConta(carteira.semData, 'sem data de compra'),
          },
          { rotulo: 'Em consertos', valor: formatarCentavos(carteira.manutencaoCentavos) },
          { rotulo: 'Já depreciados', valor: carteira.jaDepreciados },
          {
            rotulo: 'Conferidos em 90 dias',
            valor: saude.pctConferido90 === null ? '—' : `${saude.pctConferido90}%`,
          },
        ]}
      />
      <div className="grid gap-4 lg:grid-cols-2">
        <Quadro titulo="Por situação">
          <ListaDeFatias itens={porSituacao} aoAbrir={aoAbrir} />
        </Quadro>
        <Quadro titulo="Onde estão">
          <ListaDeFatias itens={onde} aoAbrir={aoAbrir} />
        </Quadro>
        <Quadro titulo="Por tipo">
          <ListaDeFatias itens={porTipo} aoAbrir={aoAbrir} />
        </Quadro>
        <Quadro titulo="Valor por tipo">
          <ListaDeFatias itens={porTipo} aoAbrir={aoAbrir} medir="valorCentavos" />
        </Quadro>
        <Quadro titulo="Pedem atenção">
          <ListaDeFatias itens={[vencidos, vencendo, parados, perdas]} aoAbrir={aoAbrir} />
        </Quadro>
        <Quadro titulo="Cadastro incompleto">
          <ListaDeFatias itens={[semFoto, semNota, semValor, semSerie, semEtiqueta]} aoAbrir={aoAbrir} />
        </Quadro>
      </div>
      {vencimentos.length > 0 && (
        <Quadro titulo="Vencem em 60 dias">
          <ul className="divide-y divide-slate-100 text-sm">
            {vencimentos.slice(0, VENCIMENTOS_A_VISTA).map(({ ativo, rotulo, data, dias }) => (
              <li key={`${ativo.id}-${rotulo}`} className="flex flex-wrap items-center gap-x-3 gap-y-1 py-1.5">
                <button
                  type="button"
                  className="font-medium text-marca-700 hover:underline max-sm:py-1.5"
                  onClick={() => aoAbrirBem(ativo)}
                >
                  {ativo.patrimonio} · {ativo.categoria}
                </button>
                <span className="min-w-0 flex-1 text-slate-600">
                  {rotulo}: {diaBr(data)}
                </span>
                <Selo tom={dias < 0 ? 'grave' : 'atencao'}>{emQuantosDias(dias)}</Selo>
              </li>
            ))}
          </ul>
          {vencimentos.length > VENCIMENTOS_A_VISTA && (
            <p className="mt-2 text-sm text-slate-600">E mais {vencimentos.length - VENCIMENTOS_A_VISTA}.</p>
          )}
        </Quadro>
      )}
    </>
  )
}
