/*
 * Shows the public trail of one company, newest first, with a text search over it. Entries come
 * from the database in pages, and the search then runs in the browser over the pages loaded so
 * far. Each entry is drawn with its summary, author and reason, plus lines telling which values
 * changed. The empty states tell apart a company with no entries and a search with no match.
 */
import { onde } from '@nuvem/cliente/banco'
import { dataHoraBr } from '@/data/calendario/textos'
import { textoCasa } from '@/data/ui/listas/busca'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { useArea } from '../entrar/area'
import { BarraDeFiltros } from '../pecas/BarraDeFiltros'
import { useListaPaginada } from '../pecas/leituras'
import { RodapeDaLista } from '../pecas/RodapeDaLista'
import { TelaDaCentral, VazioDaCentral } from '../pecas/TelaDaCentral'
import { useFiltrosDaUrl } from '../pecas/useFiltrosDaUrl'
import { ACOES_DA_TRILHA, TRILHA, type TrilhaDaCentral } from '../tipos'
import { chaveDoCatalogo } from '../valores/chaves'
import { valorEmTexto } from '../valores/textosDoValor'
import { rotuloDaChave } from './rotuloDaChave'

const AJUDA = 'O que aconteceu com esta empresa na Central, do mais recente para trás. Nada aqui se muda nem se apaga.'
/**
 * Caps the lines drawn for one entry, as a publication may carry a long list of values; the rest
 * is left out without a notice.
 */
const VALORES_A_MOSTRAR = 10

/**
 * The unit comes from the catalogue of keys; a key that isn't there is shown as text.
 */
const emTexto = (chave: string, valor: unknown) => valorEmTexto(valor, chaveDoCatalogo(chave)?.unidade ?? 'texto')
/**
 * An action without a label in the table shows its own code instead of a blank.
 */
const nomeDaAcao = ({ acao }: TrilhaDaCentral): string => ACOES_DA_TRILHA[acao] ?? acao

/**
 * Handles two shapes of entry. A list in `depois` gives one line per value, with the new value
 * alone; a pair of objects gives "antes → depois" for each key.
 */
function oQueMudou({ antes, depois }: TrilhaDaCentral): string[] {
  if (Array.isArray(depois))
    return depois.slice(0, VALORES_A_MOSTRAR).map(({ chave, rotulo, texto, valor }) => {
      // An item without a key gets no name and starts at the arrow. With a key, its own label wins
      // over the one derived from the key.
      const nome = chave ? `${rotulo ?? rotuloDaChave(chave)}: ` : ''
      // The stored text comes first and the raw value is formatted when that text is empty or
      // missing: label "ISS" with text "5%" gives "ISS: → 5%".
      return `${nome}→ ${texto || emTexto(chave, valor)}`
    })
  // Without two plain objects there is nothing to compare, so the entry shows no change lines.
  if (!antes || Array.isArray(antes) || !depois) return []
  // The keys of `antes` lead: { a: 1 } against { a: 2, b: 3 } gives one line, for `a`.
  return Object.entries(antes).map(
    ([chave, era]) => `${rotuloDaChave(chave)}: antes ${emTexto(chave, era)} → depois ${emTexto(chave, depois[chave])}`,
  )
}

/**
 * An entry without an author is signed "Sistema". Missing target or reason is filtered out before
 * joining, so no loose " · " remains.
 */
const Registro = ({ registro }: { registro: TrilhaDaCentral }) => (
  <li className="py-2.5 break-words">
    <p className="text-slate-900">
      <span className="mr-2 text-slate-500 tabular-nums">{dataHoraBr(registro.em)}</span>{' '}
      {registro.resumo || nomeDaAcao(registro)}
    </p>
    <p>
      {[registro.quemNome || 'Sistema', registro.alvo, registro.porque && `“${registro.porque}”`]
        .filter(Boolean)
        .join(' · ')}
    </p>
    {oQueMudou(registro).map((linha, i) => (
      <p key={i} className="pl-3 text-xs">
        {linha}
      </p>
    ))}
  </li>
)

export function HistoricoDaEmpresa() {
  const { orgId, empresaId, vinculo } = useArea()
  const daUrl = useFiltrosDaUrl('historico', vinculo.empresas)
  // Entries must have `publico` equal to true to be listed; one without the field doesn't match
  // the filter.
  const lista = useListaPaginada<TrilhaDaCentral>(TRILHA, orgId, empresaId, {
    pagina: 50,
    filtros: [onde('publico', '==', true)],
    ordem: ['em', 'desc'],
  })
  const { dados, carregando, erro, temMais } = lista
  const { busca = '' } = daUrl.filtros
  // The search covers summary, target, author and action label, but not the reason or the change
  // lines. With 50 entries loaded, a match in the 51st appears once the next page is in, which is
  // why the empty message depends on `temMais`.
  const achados = dados.filter(um => textoCasa(busca, um.resumo, um.alvo, um.quemNome, nomeDaAcao(um)))
  // Passing an empty object drops the filters, and `busca` falls back to its default.
  const limpar = (
    <Botao variante="secundario" onClick={() => daUrl.mudar({})}>
      Limpar a busca
    </Botao>
  )
  // The skeleton needs an empty list, so loading a further page leaves the entries in place.
  return (
    <TelaDaCentral tela="historico" erro={erro} ajuda={AJUDA}>
      <BarraDeFiltros {...daUrl} tela="historico" placeholder="Buscar no histórico" />
      {carregando && !dados.length && <Esqueleto linhas={5} altura="h-12" />}
      {!carregando && !erro && !dados.length && (
        <VazioDaCentral titulo="Nada registrado ainda">
          Cada publicação, pedido e fechamento aparece aqui.
        </VazioDaCentral>
      )}
      {dados.length > 0 && !achados.length && (
        <VazioDaCentral titulo="Nenhum registro com esta busca" acao={limpar}>
          {temMais
            ? 'A busca procura só nos registros carregados — use "Carregar mais" para procurar nos mais antigos.'
            : 'Nenhum registro desta empresa casa com a busca.'}
        </VazioDaCentral>
      )}
      <ul className="cartao divide-y divide-slate-100 text-sm text-slate-600 empty:hidden">
        {achados.map(registro => (
          <Registro key={registro.id} registro={registro} />
        ))}
      </ul>
      <RodapeDaLista lista={lista} buscando={!!busca} />
    </TelaDaCentral>
  )
}
