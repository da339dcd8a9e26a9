/*
 * Shows one client's attendance as a header that opens to reveal open places and a table of people
 * grouped by post. Header figures come from the client's whole summary, while the table shows only
 * the people allowed by the page's filters, so the two can differ. The opening state follows the
 * page until someone clicks the header. The same colour, percentage and hint rules serve both the
 * client header and the post titles.
 */
import { ChevronDown } from 'lucide-react'
import { useState } from 'react'
import type { Dia } from '@/data/calendario/dias'
import { quantidadeComNome } from '@/data/calendario/textos'
import { somaDe } from '@/data/empresa/somaDe'
import { juntarClasses } from '@/data/texto/basico'
import { corDoPonto, corDoTexto, Selo, type Tom } from '@/data/ui/avisos/Selo'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { linkDoDiaNoPosto } from '@/escalas/agenda/celulas'
import { ComApoio } from '../celulas'
import type { PresencaDaPessoa, PresencaDoCliente, PresencaDoPosto } from './presencaAoVivo'
import { antesDaPrimeiraEntrada, type ResumoDaPresenca } from './resumoDaPresenca'

const textoDasVagas = (vagas: number) => quantidadeComNome(vagas, 'vaga aberta', 'vagas abertas')

/**
 * Before the first expected entry there is nothing to judge, so the tone is neutral and not an
 * alarming red. After that, 90 is 'ok', 89 is 'atencao' and 59 is 'grave'.
 */
const tomDe = (resumo: ResumoDaPresenca): Tom =>
  antesDaPrimeiraEntrada(resumo) ? 'neutro' : resumo.pct >= 90 ? 'ok' : resumo.pct >= 60 ? 'atencao' : 'grave'
/**
 * Shares its guard with tomDe, so the dash and the neutral colour go together.
 */
const percentualDe = (resumo: ResumoDaPresenca) => (antesDaPrimeiraEntrada(resumo) ? '—' : `${resumo.pct}%`)
const dicaDe = ({ bateram, esperadosAteAgora, esperados }: ResumoDaPresenca) =>
  `${bateram} bateram ponto de ${esperadosAteAgora} esperados até agora, e ${esperados} no dia`

const textoDosDeOntem = (pessoas: readonly PresencaDaPessoa[], desdeOntem: ReadonlyMap<string, string>): string => {
  // Counts only within the list received, which lets one function serve the client and each post.
  // Zero gives an empty text, and callers use that to draw nothing.
  const quantos = pessoas.filter(({ funcionarioId }) => desdeOntem.has(funcionarioId)).length
  return quantos ? `${quantos} no posto desde ontem` : ''
}

const TituloDoPosto = ({ posto, deOntem }: { posto: PresencaDoPosto; deOntem: string }) => (
  <span title={dicaDe(posto)} className="tabular-nums">
    <span className="text-slate-900">{posto.postoNome}</span> · {posto.bateram}/{posto.esperadosAteAgora} ·{' '}
    <span className={corDoTexto[tomDe(posto)]}>{percentualDe(posto)}</span>
    {deOntem && <span className="text-emerald-700"> · {deOntem}</span>}
  </span>
)

/** Os lugares que agora não são de ninguém: não há linha que os diga. */
const VagasDeAgora = ({ postos, dia }: { postos: readonly PresencaDoPosto[]; dia: Dia | null }) => (
  <ul className="flex flex-wrap gap-x-6 gap-y-1 px-4 text-sm">
    {postos
      .filter(({ vagas }) => vagas > 0)
      .map(({ postoId, postoNome, vagas }) => (
        <li key={postoId} className="flex flex-wrap items-center gap-2">
          {postoNome} <Selo tom="grave">{textoDasVagas(vagas)}</Selo>
          {dia && (
            <LinkDeRota to={linkDoDiaNoPosto(postoId, dia)} aria-label={`Mandar cobertura para ${postoNome}`}>
              Mandar cobertura
            </LinkDeRota>
          )}
        </li>
      ))}
  </ul>
)

interface Props {
  cliente: PresencaDoCliente
  colunas: readonly Coluna<PresencaDaPessoa>[]
  /**
   * Membership is by object identity: these must be the very objects held in the client's posts,
   * since a copy with the same id would be filtered out.
   */
  visiveis: ReadonlySet<PresencaDaPessoa>
  desdeOntem: ReadonlyMap<string, string>
  /**
   * Only a default, ignored after the first click on the header.
   */
  abertoDeInicio: boolean
  /** Nulo a quem não abre a agenda. */
  hoje: Dia | null
}

export function ClienteDaPresenca({ cliente, colunas, visiveis, desdeOntem, abertoDeInicio, hoje }: Props) {
  // Null means nobody has clicked yet, so the section keeps following abertoDeInicio as filters
  // change. From the first click on, true or false prevails.
  const [escolhido, setEscolhido] = useState<boolean | null>(null)
  const aberto = escolhido ?? abertoDeInicio
  const { clienteNome, postos, atrasados, faltando, semComoConfirmar, bateram, esperadosAteAgora, pct } = cliente
  // Flattened post by post, so people of the same post sit together; the group titles of the table
  // depend on that.
  const pessoas = postos.flatMap(posto => posto.pessoas)
  const deOntem = textoDosDeOntem(pessoas, desdeOntem)
  // Added up from the posts and not affected by the filters, so a client with nobody visible still
  // announces its open places.
  const vagas = somaDe(postos, posto => posto.vagas)
  // The `!` relies on each person's postoId naming a post of this same client; otherwise the title
  // would receive undefined.
  const postoDe = (id: string) => postos.find(({ postoId }) => postoId === id)!
  const tamanho = `${quantidadeComNome(postos.length, 'posto', 'postos')} · ${quantidadeComNome(pessoas.length, 'colaborador', 'colaboradores')}`
  return (
    <section className="flex flex-col gap-2">
      <button
        type="button"
        aria-expanded={aberto}
        onClick={() => setEscolhido(!aberto)}
        className="cartao flex flex-wrap items-center gap-x-4 gap-y-2 px-4 py-3 text-left text-sm hover:bg-slate-50"
      >
        <span className="flex min-w-0 flex-1 basis-56 items-center gap-2 font-semibold">
          <ChevronDown
            aria-hidden
            size={16}
            className={juntarClasses('shrink-0 text-slate-500', !aberto && '-rotate-90')}
          />
          <ComApoio apoio={tamanho}>{clienteNome}</ComApoio>
        </span>
        {deOntem && <Selo tom="ok">{deOntem}</Selo>}
        {atrasados > 0 && <Selo tom="atencao">{quantidadeComNome(atrasados, 'atraso', 'atrasos')}</Selo>}
        {faltando > 0 && <Selo tom="grave">{quantidadeComNome(faltando, 'falta', 'faltas')}</Selo>}
        {semComoConfirmar > 0 && <Selo tom="atencao">{`${semComoConfirmar} sem como confirmar`}</Selo>}
        {vagas > 0 && <Selo tom="grave">{textoDasVagas(vagas)}</Selo>}
        <span title={dicaDe(cliente)} className="ml-auto flex items-center gap-3 tabular-nums">
          <span className="w-14 text-right">
            {bateram}/{esperadosAteAgora}
          </span>
          <b className={juntarClasses('w-10 text-right', corDoTexto[tomDe(cliente)])}>{percentualDe(cliente)}</b>
          <span aria-hidden className="h-1.5 w-24 overflow-hidden rounded-full bg-slate-200">
            <span
              className={juntarClasses('block h-full', corDoPonto[tomDe(cliente)])}
              style={{ width: antesDaPrimeiraEntrada(cliente) ? 0 : `${Math.min(100, pct)}%` }}
            />
          </span>
        </span>
      </button>
      {aberto && vagas > 0 && <VagasDeAgora postos={postos} dia={hoje} />}
      {aberto && pessoas.length > 0 && (
        <DataTable
          columns={colunas}
          data={pessoas.filter(pessoa => visiveis.has(pessoa))}
          getRowId={({ funcionarioId }) => funcionarioId}
          pageSize={100}
          tituloDoGrupo={({ postoId }, anterior) => {
            // A title appears only where the post changes: rows of posts A, A, B get one above the
            // first and one above the third. The first row has no predecessor, so it gets its
            // title too.
            if (postoId === anterior?.postoId) return null
            const posto = postoDe(postoId)
            // Counts over the whole post and not just the visible rows, to match the totals shown
            // beside it.
            return <TituloDoPosto posto={posto} deOntem={textoDosDeOntem(posto.pessoas, desdeOntem)} />
          }}
        />
      )}
    </section>
  )
}
