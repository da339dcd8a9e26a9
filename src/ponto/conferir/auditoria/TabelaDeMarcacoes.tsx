/*
 * Shows one row per punch, with who made it, when, how, where and its NSR. The rows arrive already
 * filtered and sorted from the caller; the filters are received only to word the empty message.
 * Column definitions are built from the records and from a map of button names worked out over the
 * whole list, and the small cell components turn the flags of a punch into badges.
 */
import { ShieldCheck } from 'lucide-react'
import { useMemo } from 'react'
import { diaBr, horaComSegundos } from '@/data/calendario/textos'
import { comPontos } from '@/data/texto/basico'
import { Selo, type Tom } from '@/data/ui/avisos/Selo'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { useNomesDosBotoes } from '../../aparencia/useAparencia'
import { OndeDigitarBatidas } from '../../corrigir/OndeDigitarBatidas'
import { desvioDoAlmocoFixo } from '../../frequencia/almoco'
import { nomesDasBatidas } from '../../frequencia/nomesDasBatidas'
import type { Ponto, TipoDeBatida } from '../../tipos'
import { ComApoio, Quem } from '../celulas'
import {
  type Cadastros,
  type FiltrosDaAuditoria,
  formaDaBatida,
  ondeSeProcurou,
  postoDaMarcacao,
  quemBateu,
  textoDaConfianca,
} from './marcacoes'
import { SeloDoLocal } from './SeloDoLocal'

/**
 * Partial on purpose of use: a kind that is not here gets an undefined tone, which leaves the
 * choice to Selo.
 */
const TOM_DO_TIPO: Partial<Record<TipoDeBatida, Tom>> = {
  Entrada: 'ok',
  'Saída Almoço': 'atencao',
  'Retorno Almoço': 'info',
}

/**
 * The sign of the deviation carries the meaning: 12 gives "Almoço +12 min" and "atrasado", while
 * -5 gives "Almoço -5 min" and "adiantado", with the minutes in the title made positive. Null
 * means there is no deviation to show. A disregarded punch keeps its row and its kind, and just
 * gains a badge naming who set it aside.
 */
const Tipo = ({ ponto, nome, desvio }: { ponto: Ponto; nome?: string; desvio: number | null }) => (
  <span className="inline-flex flex-col items-start gap-1">
    {ponto.tipo ? <Selo tom={TOM_DO_TIPO[ponto.tipo]}>{nome ?? ponto.tipo}</Selo> : '—'}
    {desvio !== null && (
      <Selo
        tom="atencao"
        semPonto
        title={`Fora do horário FIXO de almoço em ${Math.abs(desvio)} min (${desvio > 0 ? 'atrasado' : 'adiantado'})`}
      >
        {`Almoço ${desvio > 0 ? '+' : ''}${desvio} min`}
      </Selo>
    )}
    {ponto.desconsiderada && (
      <Selo semPonto title={`Fora das contas, por ${ponto.desconsiderada.por}; continua no AFD`}>
        Desconsiderada
      </Selo>
    )}
  </span>
)

/**
 * The method and the confidence share the first line; the other two notes appear only when their
 * flag is set on the punch.
 */
const Como = ({ ponto }: { ponto: Ponto }) => (
  <span className="inline-flex flex-col items-start">
    {comPontos(formaDaBatida(ponto), textoDaConfianca(ponto))}
    {ponto.liveness && (
      <span className="flex items-center gap-1 text-xs text-slate-600">
        <ShieldCheck aria-hidden size={12} /> Antifraude
      </span>
    )}
    {ponto.foraDaEscala && (
      <span title="Não estava na escala desta janela — cobertura" className="text-xs font-medium text-amber-800">
        Fora da escala
      </span>
    )}
  </span>
)

/**
 * Columns with an accessor sort by its value and not by what is drawn, so the two can differ.
 */
const colunasDe = (cadastros: Cadastros, nomes: ReadonlyMap<string, string>): Coluna<Ponto>[] => [
  {
    key: 'quando',
    header: 'Quando',
    sortable: true,
    // Sorting uses the instant as a number. The displayed text starts with the day of the month,
    // so as text 02/04 would come before 10/03.
    accessor: ({ data }) => Date.parse(data),
    render: ({ data }) => (
      <span className="tabular-nums">
        <ComApoio apoio={horaComSegundos(data)}>{diaBr(data) || '—'}</ComApoio>
      </span>
    ),
  },
  {
    key: 'quem',
    header: 'Quem',
    sortable: true,
    cede: { peso: 1, minimoPx: 170 },
    // The same function gives the sort value and the displayed name, which keeps the order true to
    // what is read on screen.
    accessor: ponto => quemBateu(ponto, cadastros),
    render: ponto => (
      <Quem nome={quemBateu(ponto, cadastros)} apoio={cadastros.pessoas.get(ponto.funcionarioId)?.cargo} />
    ),
  },
  {
    key: 'tipo',
    header: 'Tipo',
    // The name is looked up by punch id, not by kind, so two punches of one kind can carry
    // different names. Without an entry, the cell falls back to the kind itself.
    render: ponto => (
      <Tipo
        ponto={ponto}
        nome={nomes.get(ponto.id)}
        desvio={desvioDoAlmocoFixo(cadastros.lotacoes.get(ponto.funcionarioId), ponto.tipo, ponto.data)}
      />
    ),
  },
  { key: 'como', header: 'Como', render: ponto => <Como ponto={ponto} /> },
  {
    key: 'onde',
    header: 'Onde',
    cede: { peso: 2, minimoPx: 130 },
    // The post moves to the supporting line only when the client takes the main one. Without a
    // client it is the main text, and the guard keeps it from showing twice.
    render(ponto) {
      const { clienteNome, dispositivoNome } = ponto
      const posto = postoDaMarcacao(ponto, cadastros)
      return <ComApoio apoio={comPontos(clienteNome && posto, dispositivoNome)}>{clienteNome || posto || '—'}</ComApoio>
    },
  },
  { key: 'local', header: 'Local', render: ponto => <SeloDoLocal ponto={ponto} /> },
  {
    key: 'nsr',
    header: 'NSR',
    sortable: true,
    align: 'right',
    // The raw number is used for sorting; the dash replaces only null or undefined, so an NSR of 0
    // would still be shown.
    accessor: ({ nsr }) => nsr,
    render: ({ nsr }) => <span className="font-mono">{nsr ?? '—'}</span>,
  },
]

interface Props {
  marcacoes: readonly Ponto[]
  cadastros: Cadastros
  filtros: FiltrosDaAuditoria
  aoAbrir: (ponto: Ponto) => void
}

export function TabelaDeMarcacoes({ marcacoes, cadastros, filtros, aoAbrir }: Props) {
  const botoes = useNomesDosBotoes()
  // The names depend on the list as a whole, so a new list rebuilds the columns too. Without the
  // memo this would be redone on every render.
  const colunas = useMemo(
    () => colunasDe(cadastros, nomesDasBatidas(marcacoes, botoes)),
    [cadastros, marcacoes, botoes],
  )
  return (
    <DataTable
      noEndereco
      columns={colunas}
      data={marcacoes}
      getRowId={({ id }) => id}
      aoAbrir={aoAbrir}
      emptyMessage={
        <>
          Nenhuma marcação {ondeSeProcurou(filtros)}.
          <OndeDigitarBatidas />
        </>
      }
    />
  )
}
