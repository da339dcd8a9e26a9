/*
 * Lists the emergency releases switched on within a period, with their rules, reach and state. The
 * query narrows by creation instant, liberacoesDoPeriodo turns the records into rows judged
 * against the current time, and a local filter then keeps those that reach the chosen client or
 * post. Highlights, table and paper share the filtered rows.
 */
import { onde } from '@nuvem/cliente/banco'
import { diaNoFuso, limitesDoPeriodo, paraISO } from '@/data/calendario/fuso'
import { dataHoraBr } from '@/data/calendario/textos'
import { useAgora } from '@/data/calendario/useAgora'
import { useCollection } from '@/data/leituras/ganchos'
import { Selo } from '@/data/ui/avisos/Selo'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { type LinhaDeLiberacao, liberacoesDoPeriodo } from '../liberacoesDoPeriodo'
import { papelLiberacoes } from '../papeis/papelLiberacoes'
import { destaquesDasLiberacoes, emData, ROTULOS_DAS_LIBERACOES, validadeEmTexto } from '../textos'
import { type PropsDaVista, Relatorio, Secao } from './Relatorio'
import type { Recorte } from './useRecorte'

/**
 * The pre-line style keeps line breaks, so several rules joined by newlines appear one under the
 * other; empty text becomes a dash.
 */
const emLinhas = (texto: string) => <span className="whitespace-pre-line">{texto || '—'}</span>

const COLUNAS: Coluna<LinhaDeLiberacao>[] = [
  { key: 'ligada', header: 'Ligada em', accessor: l => dataHoraBr(l.criadaEm) },
  {
    key: 'trava',
    header: 'Trava liberada',
    render: ({ regras, ignoradas }) => (
      <ComApoio apoio={[ignoradas.length && `Ignorada (não se libera): ${ignoradas.join(', ')}`]}>
        {emLinhas(regras.join('\n'))}
      </ComApoio>
    ),
  },
  { key: 'onde', header: 'Onde vale', render: l => emLinhas(l.onde) },
  { key: 'motivo', header: 'Motivo', render: l => emLinhas(l.motivo) },
  { key: 'quem', header: 'Quem liberou', render: l => emLinhas(l.porNome) },
  {
    key: 'ate',
    header: 'Vale até',
    render: l => <ComApoio apoio={[validadeEmTexto(l)]}>{dataHoraBr(l.valeAte)}</ComApoio>,
  },
  {
    key: 'situacao',
    header: 'Situação',
    render: ({ situacao, desligadaEm }) => (
      <ComApoio apoio={[emData(desligadaEm)]}>
        <Selo tom={situacao === 'valendo' ? 'atencao' : 'neutro'}>{ROTULOS_DAS_LIBERACOES[situacao]}</Selo>
      </ComApoio>
    ),
  },
]

/** A da empresa toda, e a de um cliente, valem também no posto que se filtrou. */
function alcancaOFiltro(
  { escopo, alvoId, criadaEm }: LinhaDeLiberacao,
  { escolha, postos, passaPosto }: Recorte,
): boolean {
  // The post is tested on the day the release was switched on, converted to the local time zone,
  // because the UTC date can already be the next day.
  if (escopo === 'posto') return passaPosto(alvoId ?? '', diaNoFuso(criadaEm))
  // With just a post chosen, its client is used: choosing a post of client C keeps a release for C
  // and drops one for D. With no client known, client releases pass.
  const cliente = escolha.cliente || postos.get(escolha.posto)?.clienteId
  return escopo !== 'cliente' || !cliente || alvoId === cliente
}

/**
 * The Pessoa filter is removed from the screen and the printed summary since alcancaOFiltro does
 * not consult it. It is matched by its label, so renaming the label would bring it back.
 */
export function Liberacoes(vista: PropsDaVista) {
  const { periodo, recorte } = vista
  // criadaEm is an instant, not a day, so the period's days must become instants before they can
  // bound the query.
  const { de, ate } = limitesDoPeriodo(periodo)
  const lidas = useCollection('liberacoes_emergencia', onde('criadaEm', '>=', de), onde('criadaEm', '<=', ate))
  // The current time decides whether a release still holds or has expired, so it is passed in with
  // the records.
  const agoraISO = paraISO(useAgora())
  const linhas = liberacoesDoPeriodo({ periodo, liberacoes: lidas.data, agoraISO }).filter(l =>
    alcancaOFiltro(l, recorte),
  )
  return (
    <Relatorio
      {...vista}
      leituras={[lidas]}
      filtros={recorte.filtros.filter(({ rotulo }) => rotulo !== 'Pessoa')}
      destaques={destaquesDasLiberacoes(linhas)}
      papel={pedido => papelLiberacoes({ ...pedido, linhas })}
    >
      <Secao titulo="Liberações" apoio="Pela data em que foi ligada. A trava volta sozinha no fim do prazo.">
        <DataTable
          columns={COLUNAS}
          data={linhas}
          getRowId={linha => linha.id}
          emptyMessage="Nenhuma liberação de emergência neste período"
        />
      </Secao>
    </Relatorio>
  )
}
