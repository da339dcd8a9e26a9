/*
 * Builds the column definitions that DataTable uses to list the goods of the acervo. Each column
 * pairs a render, for what is shown, with an accessor where it can be sorted, so a column may
 * order by a raw number while showing a phrase. The marking column reads and changes the shared
 * selection in marcados, and the alerts and day counts use the clock in ctx.agoraMs, so a whole
 * render agrees on what now is.
 */
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Selo } from '@/data/ui/avisos/Selo'
import { CaixaDaLinha } from '@/data/ui/listas/CaixaDaLinha'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import type { Coluna } from '@/data/ui/listas/DataTable'
import type { useMarcados } from '@/data/ui/listas/useMarcados'
import { alertasDoAtivo, type ContextoDosAlertas } from '../bens/alertas'
import { diasDesde } from '../bens/diasDoBem'
import { ondeEstaOBem } from '../bens/ondeEstaOBem'
import type { Ativo } from '../tipos'
import { MiniaturaDoBem } from './MiniaturaDoBem'
import { SeloDoEstado } from './SeloDoEstado'

function Alertas({ ativo, ctx }: { ativo: Ativo; ctx: ContextoDosAlertas }) {
  // Spells out the first alert in the order alertasDoAtivo returns them and only counts the rest:
  // three alerts show the first text followed by "e mais 2". The colour follows that first alert
  // alone.
  const [primeiro, ...outros] = alertasDoAtivo(ativo, ctx.agoraMs, ctx)
  if (!primeiro) return null
  return (
    <Selo discreto quebra tom={primeiro.nivel === 'grave' ? 'grave' : 'atencao'}>
      {primeiro.texto}
      {outros.length > 0 && ` e mais ${outros.length}`}
    </Selo>
  )
}

const vistoHa = ({ vistoEm }: Ativo, agoraMs: number): string => {
  // Null means there is no day count and reads as "nunca". Zero and negative counts both read as
  // "hoje", so a sighting stamped slightly ahead of agoraMs does not show as "-1 d".
  const dias = diasDesde(vistoEm, agoraMs)
  if (dias === null) return 'nunca'
  return dias <= 0 ? 'hoje' : `${dias} d`
}

interface ParaAsColunas {
  marcados: ReturnType<typeof useMarcados>
  /** As da lista, para marcar todas. */
  linhas: readonly Ativo[]
  ctx: ContextoDosAlertas
}

export function colunasDoAcervo({ marcados, linhas, ctx }: ParaAsColunas): Coluna<Ativo>[] {
  // The length test matters because every() is true on an empty array, which would leave the
  // header box ticked over an empty list.
  const todos = linhas.length > 0 && linhas.every(({ id }) => marcados.ids.has(id))
  return [
    {
      key: 'marcar',
      ocultarNoCartao: true,
      header: (
        <CaixaDaLinha
          rotulo="Marcar todos os bens da lista"
          checked={todos}
          aoMudar={() => marcados.definir(todos ? [] : linhas.map(({ id }) => id))}
        />
      ),
      render: ({ id, patrimonio }) => <CaixaDaLinha rotulo={`Marcar ${patrimonio}`} {...marcados.marca(id)} />,
    },
    {
      key: 'bem',
      header: 'Bem',
      sortable: true,
      accessor: ({ patrimonio }) => patrimonio,
      cede: { peso: 3, minimoPx: 220 },
      render: ativo => (
        <span className="flex min-w-0 items-center gap-3">
          <MiniaturaDoBem url={ativo.capaUrl} />
          <span className="min-w-0">
            <span className="block truncate font-medium text-marca-700">
              {ativo.patrimonio} · {ativo.categoria}
            </span>
            <span className="flex flex-wrap gap-x-2">
              <span className="truncate text-xs text-slate-600 empty:hidden">
                {[ativo.marca, ativo.modelo, ativo.serie || ativo.imei].filter(Boolean).join(' · ')}
              </span>
              <Alertas ativo={ativo} ctx={ctx} />
            </span>
          </span>
        </span>
      ),
    },
    {
      key: 'onde',
      header: 'Onde está',
      sortable: true,
      accessor: ondeEstaOBem,
      cede: { peso: 2, minimoPx: 140 },
      render: ativo => (
        <ComApoio apoio={[ativo.posseTipo !== 'posto' && ativo.postoBaseNome && `do posto ${ativo.postoBaseNome}`]}>
          {ondeEstaOBem(ativo)}
        </ComApoio>
      ),
    },
    {
      key: 'situacao',
      header: 'Situação',
      sortable: true,
      // The default puts goods without an estado beside the "disponivel" ones when sorting.
      accessor: ({ estado = 'disponivel' }) => estado,
      render: ativo => <SeloDoEstado ativo={ativo} />,
    },
    {
      key: 'visto',
      header: 'Visto há',
      sortable: true,
      align: 'right',
      // Goods without a day count sort as if seen the longest ago. The ?? keeps a count of 0 as 0,
      // where || would push goods seen today to that far end too.
      accessor: ({ vistoEm }) => diasDesde(vistoEm, ctx.agoraMs) ?? Number.MAX_SAFE_INTEGER,
      render: ativo => vistoHa(ativo, ctx.agoraMs),
    },
    {
      key: 'valor',
      header: 'Valor',
      sortable: true,
      align: 'right',
      ocultarNoCartao: true,
      accessor: ({ valorAquisicaoCentavos = 0 }) => valorAquisicaoCentavos,
      // A missing value and a zero both show the dash, matching the accessor, which sorts a
      // missing value as 0.
      render: ({ valorAquisicaoCentavos: valor }) => (valor ? formatarCentavos(valor) : '—'),
    },
  ]
}
