/*
 * Shows who asked for what on eSocial in a period, newest first. The query is limited by company
 * and time, each step's text is split by lerTextoDaTrilha into the fields the columns read, and a
 * row that belongs to an event opens it through the central.
 */
import { onde, ordenarPor } from '@nuvem/cliente/banco'
import type { Periodo } from '@/data/calendario/dias'
import { limitesDoPeriodo } from '@/data/calendario/fuso'
import { dataHoraBr } from '@/data/calendario/textos'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { comInicialMaiuscula } from '@/data/texto/basico'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { periodoValido } from '@/data/ui/listas/periodo'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { lerTextoDaTrilha, type TextoDaTrilha } from '../../ambiente/lerTextoDaTrilha'
import { COLECOES_DO_ESOCIAL } from '../../eventos/colecoes'
import type { PassoDaTrilhaDoEsocial } from '../../tipos'
import type { PropsDaAba } from '../useCentral'

/**
 * Turns an action name in camel case into words: "tentarAgora" becomes "tentar Agora", then
 * "tentar agora", then "Tentar agora".
 */
const emPalavras = (acao: string) => comInicialMaiuscula(acao.replace(/[A-Z]/g, ' $&').toLowerCase())
/**
 * Lets long text wrap inside the cell, unlike the event table, which truncates it.
 */
const corrido = (texto: string | null) => <span className="whitespace-normal">{texto || '—'}</span>

const COLUNAS: readonly Coluna<PassoDaTrilhaDoEsocial & TextoDaTrilha>[] = [
  { key: 'em', header: 'Quando', render: passo => dataHoraBr(passo.em) },
  { key: 'porNome', header: 'Quem', render: passo => passo.porNome },
  { key: 'acao', header: 'Ação', render: passo => emPalavras(passo.acao) },
  { key: 'oQue', header: 'O quê', render: passo => corrido(passo.oQue) },
  { key: 'motivo', header: 'Motivo', render: passo => corrido(passo.motivo) },
]

export function Trilha({ central, periodo }: PropsDaAba & { periodo: Periodo }) {
  // An invalid period leaves no limits; the hook is still called, with semColecao, and the ''
  // bounds merely fill the conditions in that case.
  const limites = periodoValido(periodo) ? limitesDoPeriodo(periodo) : null
  const { data, carregando, erro } = useCollection<PassoDaTrilhaDoEsocial>(
    limites ? COLECOES_DO_ESOCIAL.trilha : semColecao,
    onde('empresaId', '==', central.empresa.id),
    onde('em', '>=', limites?.de ?? ''),
    onde('em', '<=', limites?.ate ?? ''),
    ordenarPor('em', 'desc'),
  )
  if (erro) return <ErroComTentar mensagem="Não foi possível ler a trilha." />
  if (carregando) return <Esqueleto linhas={6} altura="h-10" />
  // The parsed fields are spread after the step, so they win over a field of the same name. Steps
  // without an eventoId ignore the click.
  return (
    <DataTable
      noEndereco
      columns={COLUNAS}
      data={data.map(passo => ({ ...passo, ...lerTextoDaTrilha(passo.acao, passo.texto) }))}
      getRowId={({ id }) => id}
      aoAbrir={({ eventoId }) => eventoId && central.abrirEvento({ id: eventoId })}
      emptyMessage="Ninguém pediu nada ao eSocial neste período."
    />
  )
}
