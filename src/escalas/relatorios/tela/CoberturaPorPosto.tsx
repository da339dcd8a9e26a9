/*
 * Shows the coverages of a period twice, summed by post and listed day by day. The lines from
 * useCoberturas are grouped by post, and the groups are summed again for the highlights and notes.
 * The printed report receives the same groups and lines as the tables, so paper and screen agree.
 * Whether money appears is decided by comDinheiro from the recorte, which reaches the column, the
 * note, the highlights and the paper alike.
 */
import { useMemo } from 'react'
import { diaBr } from '@/data/calendario/textos'
import { Selo } from '@/data/ui/avisos/Selo'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import { colunaDeNumero } from '@/data/ui/listas/colunaDeNumero'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { horasEmTexto } from '../../jornada/horas'
import { type CoberturaDoPosto, coberturaPorPosto, somarCoberturas } from '../coberturaPorPosto'
import type { CoberturaFeita } from '../coberturasDoPeriodo'
import { papelCoberturaPorPosto } from '../papeis/papeisDasCoberturas'
import {
  custoEmTexto,
  descansoEmTexto,
  destaquesDasCoberturas,
  horasOuTraco,
  NOTA_DAS_COBERTURAS,
  NOTA_DO_DINHEIRO,
  noLugarDe,
  notaDosSemHorario,
  ROTULOS_DAS_CATEGORIAS,
} from '../textos'
import { type PropsDaVista, Relatorio, Secao } from './Relatorio'
import { useCoberturas } from './useCoberturas'

/**
 * Remanejo is not a slice of the hours outside the roster: two coverages of 180 minutes plus a
 * remanejo of 180 give 360 in one column and 180 in the other.
 */
const HORAS: Coluna<CoberturaDoPosto>[] = [
  colunaDeNumero('Coberturas', posto => posto.turnos),
  colunaDeNumero('Horas fora da escala', posto => posto.minTotal, horasOuTraco),
  colunaDeNumero('Do próprio posto', posto => posto.minTitular, horasOuTraco),
  colunaDeNumero('De outro posto', posto => posto.minDeFora, horasOuTraco),
  colunaDeNumero('Freelancer', posto => posto.minFreelancer, horasOuTraco),
  colunaDeNumero('Dobra', posto => posto.minDobra, horasOuTraco),
  colunaDeNumero('Remanejo', posto => posto.minRemanejo, horasOuTraco),
]

/**
 * A partial sum is still shown, with a mark beside it. If two people cover 3h each and just one
 * has a rate of 1500 cents, the cell shows the cost of 4500 as incomplete.
 */
const CUSTO = colunaDeNumero<CoberturaDoPosto, number | null>(
  'Custo estimado',
  posto => posto.custoCentavos,
  (custo, posto) => <ComApoio apoio={[posto.custoIncompleto && 'incompleto']}>{custoEmTexto(custo)}</ComApoio>,
)

const DIA_A_DIA: Coluna<CoberturaFeita>[] = [
  {
    key: 'dia',
    header: 'Dia',
    // A shift such as 07:00–07:00 has no duration, so its text is replaced here and the hours
    // column shows a dash instead of a zero.
    render: c => (
      <ComApoio apoio={[c.semHorario ? 'sem horário' : c.horario, c.futura && 'ainda por vir']}>
        {diaBr(c.data)}
      </ComApoio>
    ),
  },
  {
    key: 'quem',
    header: 'Quem cobriu',
    render: c => <ComApoio apoio={[c.desligado && 'desligado']}>{c.nome}</ComApoio>,
  },
  { key: 'posto', header: 'Posto', accessor: c => c.postoNome, cede: { peso: 1, minimoPx: 120 } },
  {
    key: 'motivo',
    header: 'No lugar de / motivo',
    cede: { peso: 2, minimoPx: 160 },
    // The badge needs its own key because it is an element inside an array. The rest it shows may
    // be zero minutes, when one shift starts as the other ends.
    render: c => (
      <ComApoio
        apoio={[
          c.dobra && (
            <Selo key="dobra" tom="atencao">
              Dobra: {descansoEmTexto(c.descansoMin)}
            </Selo>
          ),
        ]}
      >
        {noLugarDe(c)}
      </ComApoio>
    ),
  },
  { key: 'horas', header: 'Horas', align: 'right', render: c => (c.semHorario ? '—' : horasEmTexto(c.minutos)) },
  {
    key: 'origem',
    header: 'Origem',
    render: c => (
      <ComApoio apoio={[c.aConfirmar && 'a confirmar pelo DP']}>{ROTULOS_DAS_CATEGORIAS[c.categoria]}</ComApoio>
    ),
  },
]

export function CoberturaPorPosto(vista: PropsDaVista) {
  const { comDinheiro, clientes } = vista.recorte
  const { linhas, leituras } = useCoberturas(vista.periodo, vista.recorte)
  // Regrouping depends on the identity of linhas alone; the total below is recomputed on each
  // render from the groups already made.
  const postos = useMemo(() => coberturaPorPosto(linhas), [linhas])
  const total = somarCoberturas(postos)
  const nomeDoCliente = (id: string) => clientes.get(id)?.nome
  // Built inside the component because it needs the client names of the current recorte, unlike
  // the other columns, which are constants. A post whose client is not in the map gets no name.
  const doPosto: Coluna<CoberturaDoPosto> = {
    key: 'posto',
    header: 'Posto',
    render: posto => <ComApoio apoio={[nomeDoCliente(posto.clienteId)]}>{posto.postoNome}</ComApoio>,
  }
  // Entries that do not apply are falsy and are filtered out before joining, so no stray spaces
  // remain in the text.
  const notas = [NOTA_DAS_COBERTURAS, comDinheiro && NOTA_DO_DINHEIRO, notaDosSemHorario(total.semHorario)]
  return (
    <Relatorio
      {...vista}
      leituras={leituras}
      destaques={destaquesDasCoberturas(total, comDinheiro)}
      papel={pedido => papelCoberturaPorPosto({ ...pedido, postos, linhas, comDinheiro, nomeDoCliente })}
    >
      <Secao titulo="Por posto" apoio={notas.filter(Boolean).join(' ')}>
        <DataTable
          columns={[doPosto, ...HORAS, ...(comDinheiro ? [CUSTO] : [])]}
          data={postos}
          getRowId={posto => posto.postoId}
          pageSize={10}
          emptyMessage="Nenhuma cobertura neste período"
        />
      </Secao>
      {linhas.length > 0 && (
        <Secao titulo="Coberturas, dia a dia">
          <DataTable columns={DIA_A_DIA} data={linhas} getRowId={linha => linha.id} />
        </Secao>
      )}
    </Relatorio>
  )
}
