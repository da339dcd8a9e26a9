/*
 * Defines the columns of the payroll table. In each one the accessor gives the raw value, such as
 * cents or a count, and the rendering gives the formatted text with its supporting details. The
 * figures come from `r`, which may be what was already paid; the current calculation in `agora`
 * only adds explanations, and only when its value is the same.
 */
import { normalizarSituacao, SITUACAO_ATIVO, SITUACAO_DESLIGADO, SITUACAO_FERIAS } from '@/cadastro/situacaoDaPessoa'
import { duracaoEmHoras } from '@/data/calendario/textos'
import { juntarClasses } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Selo, type Tom } from '@/data/ui/avisos/Selo'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import type { Coluna } from '@/data/ui/listas/DataTable'
import { formatarHorasDecimais } from '../../adicionais/valorDaHora'
import { proventosSoDoLiquido } from '../../calculo/resultado'
import { ChipsDeMarcadores } from './ChipsDeMarcadores'
import type { LinhaDaPrevia } from './linhasDaPrevia'
import type { NomesDaPrevia } from './recorte'

const APOIO = 'block truncate text-xs font-normal text-slate-600'
/**
 * A status missing here, other than active, gets the attention tone; active shows no badge.
 */
const TOM_DA_SITUACAO: Record<string, Tom> = { [SITUACAO_DESLIGADO]: 'neutro', [SITUACAO_FERIAS]: 'info' }

/**
 * The absence marker is left out because the table has its own column for absences. The reason for
 * a partial month appears only below 30 paid parts.
 */
function Colaborador({ func, r, marcadores }: LinhaDaPrevia) {
  const situacao = normalizarSituacao(func.status)
  return (
    <div className="xl:min-w-76">
      <ComApoio numaLinha apoio={[r.avosPagos < 30 && r.motivoAvos, func.cargo || 'Sem cargo']}>
        <span className="flex flex-wrap items-center gap-x-1 max-sm:gap-y-1">
          <span className="mr-1 font-medium whitespace-normal">{func.nome}</span>
          {situacao !== SITUACAO_ATIVO && <Selo tom={TOM_DA_SITUACAO[situacao] ?? 'atencao'}>{situacao}</Selo>}
          <ChipsDeMarcadores marcadores={marcadores.filter(id => id !== 'com-faltas')} />
        </span>
      </ComApoio>
    </div>
  )
}

// A explicação é da conta de agora: só vale para o valor congelado quando ele é o mesmo.
function Noturno({ r, agora }: LinhaDaPrevia) {
  if (!r.adicionalNoturno) return '—'
  // If 120,00 was paid and the calculation now gives 135,00, the explanation and the clock time
  // disappear, while the amount and the paid hours, both from `r`, remain. The same happens when
  // `agora` is null.
  const noturno = agora?.r.adicionalNoturno === r.adicionalNoturno ? agora.noturno : null
  return (
    <span title={noturno?.explicacao}>
      {formatarCentavos(r.adicionalNoturno)}
      <span className={APOIO}>{formatarHorasDecimais(r.horasNoturnasDePagamento)}h pagas</span>
      {noturno && <span className={APOIO}>{duracaoEmHoras(noturno.minutosRelogio)} no relógio</span>}
    </span>
  )
}

function HoraExtra({ r, agora }: LinhaDaPrevia) {
  if (!r.horaExtra) return '—'
  // Follows the same rule as the night pay: without an equal value there is no `extra`, and the
  // count of days above the limit falls to zero, which hides the warning.
  const extra = agora?.r.horaExtra === r.horaExtra ? agora.extra : null
  const acima = extra?.diasAcimaDoLimite.length ?? 0
  return (
    <span title={extra?.explicacao}>
      {formatarCentavos(r.horaExtra)}
      <span className={APOIO}>{duracaoEmHoras(r.minutosHoraExtra)}</span>
      {acima > 0 && <span className="block text-xs text-amber-800">{acima} dia(s) acima de 2h</span>}
    </span>
  )
}

/**
 * With 2.000,00 of earnings, 200,00 of deductions and 65,00 outside the earnings, the net is
 * 1.865,00; the note of 65,00 explains the difference from 1.800,00.
 */
function Liquido({ r }: LinhaDaPrevia) {
  // Não está nos proventos: sem o dizer, a linha parece não fechar.
  const semImpostos = r.salarioFamilia + proventosSoDoLiquido(r)
  return (
    <span className="font-semibold text-emerald-700">
      {formatarCentavos(r.liquido)}
      {semImpostos > 0 && (
        <span className={juntarClasses(APOIO, 'ml-auto max-w-20 whitespace-normal')}>
          + {formatarCentavos(semImpostos)} sem impostos
        </span>
      )}
    </span>
  )
}

/**
 * `key` names the column and `campo` the field it reads, and they may differ: "custo" reads
 * `custoTotal`. Accessor and rendering share the field, so the order and the text cannot refer to
 * different amounts.
 */
const valor = (
  key: string,
  header: string,
  campo: 'proventos' | 'descontos' | 'liquido' | 'custoTotal',
  estilo = '',
): Coluna<LinhaDaPrevia> => ({
  key,
  header,
  sortable: true,
  align: 'right',
  accessor: ({ r }) => r[campo],
  render: ({ r }) => <span className={estilo}>{formatarCentavos(r[campo])}</span>,
})

/**
 * What follows a spread of `valor` replaces what it built: the net column keeps its accessor and
 * changes only the rendering. `nomes` is needed for the client's name under the post.
 */
export const colunasDaPrevia = (nomes: NomesDaPrevia): Coluna<LinhaDaPrevia>[] => [
  {
    key: 'nome',
    header: 'Colaborador',
    sortable: true,
    temApoio: true,
    accessor: ({ func }) => func.nome,
    render: Colaborador,
  },
  {
    key: 'posto',
    header: 'Posto',
    sortable: true,
    cede: { peso: 2, minimoPx: 120 },
    accessor: ({ postoNome }) => postoNome,
    // Without a client the supporting text is null, and no name is looked up.
    render: ({ postoNome, clienteId }) => (
      <ComApoio numaLinha apoio={[clienteId && nomes.cliente(clienteId)]}>
        {postoNome}
      </ComApoio>
    ),
  },
  {
    key: 'faltas',
    header: 'Faltas',
    sortable: true,
    align: 'center',
    // Zero remains a number here, although the cell shows a dash.
    accessor: ({ faltas }) => faltas,
    render: ({ faltas }) => (faltas > 0 ? <b className="text-red-700">{faltas}</b> : '—'),
  },
  {
    key: 'noturno',
    header: 'Ad. noturno',
    sortable: true,
    align: 'right',
    ocultarNoCartao: true,
    accessor: ({ r }) => r.adicionalNoturno,
    render: Noturno,
  },
  {
    key: 'extra',
    header: 'Hora extra',
    sortable: true,
    align: 'right',
    ocultarNoCartao: true,
    accessor: ({ r }) => r.horaExtra,
    render: HoraExtra,
  },
  { ...valor('proventos', 'Proventos', 'proventos'), ocultarNoCartao: true },
  { ...valor('descontos', 'Descontos', 'descontos', 'text-red-700'), ocultarNoCartao: true },
  { ...valor('liquido', 'Líquido', 'liquido'), render: Liquido },
  valor('custo', 'Custo empresa', 'custoTotal', 'font-semibold'),
]
