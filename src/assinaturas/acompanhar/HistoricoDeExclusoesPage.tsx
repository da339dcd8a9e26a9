/*
 * Lists the records left behind by document exclusions, with a text search and a state filter. The
 * whole collection is read once and filtered in the browser, which is how the page can show both
 * the visible count and the total. Each record passes through estadoDe before its state is used,
 * so filter, seal and outcome text agree. The cards are then drawn from the filtered list, newest
 * exclusion first.
 */
import { TriangleAlert } from 'lucide-react'
import { useMemo } from 'react'
import { dataHoraBr, diaBr, quantidadeComNome } from '@/data/calendario/textos'
import { useCollection } from '@/data/leituras/ganchos'
import { normalizarTexto } from '@/data/texto/basico'
import { Selo, type Tom } from '@/data/ui/avisos/Selo'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import { ListaLonga } from '@/data/ui/listas/ListaLonga'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Cartao } from '@/data/ui/pagina/Cartao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { CATEGORIAS_DE_GUARDA, ESTADOS_DA_EXCLUSAO } from '../envelope/guarda'
import { codigoParaLer, tituloDo } from '../envelope/situacao'
import type { RegistroDeExclusao } from '../tipos'
import { Fato } from './Fato'

type Estado = RegistroDeExclusao['estado']

/**
 * Also serves as the list of known states: estadoDe tests its keys, so a new state needs an entry
 * here to be recognised.
 */
const TONS: Readonly<Record<Estado, Tom>> = { na_lixeira: 'grave', restaurado: 'ok', eliminado: 'neutro' }

/**
 * A missing or unknown state counts as 'na_lixeira', so lookups by state in TONS and in desfechoDe
 * find an entry.
 */
const estadoDe = ({ estado }: RegistroDeExclusao): Estado => (estado in TONS ? estado : 'na_lixeira')

/**
 * The name is optional: without one, the text ends after the date and no dangling "por" is left.
 */
const quandoEPorQuem = (quando: unknown, nome?: string): string => `${dataHoraBr(quando)}${nome ? ` por ${nome}` : ''}`

/**
 * Shortens a hash for display: comecoDo('abcdef12', 4) gives 'abcd…'. The ellipsis is added even
 * if nothing was cut.
 */
const comecoDo = (hash: string, letras: number): string => `${hash.slice(0, letras)}…`

/**
 * Returns the label together with its text, because the two change together with the state.
 */
function desfechoDe(registro: RegistroDeExclusao): readonly [rotulo: string, texto: string] {
  const { apagadoDefinitivamenteEm, restauradoEm, restauradoPorNome, apagarEm } = registro
  // All three pairs are built before one is picked, so the date and name helpers also run on
  // fields of outcomes that have not happened.
  const desfechos = {
    eliminado: ['Apagado de vez', dataHoraBr(apagadoDefinitivamenteEm)],
    restaurado: ['Restaurado', quandoEPorQuem(restauradoEm, restauradoPorNome)],
    na_lixeira: ['Será apagado de vez', dataHoraBr(apagarEm)],
  } as const
  // Goes through estadoDe rather than the raw field, otherwise an unknown state would yield
  // undefined and break the destructuring in the card.
  return desfechos[estadoDe(registro)]
}

function Prazo({ dentroDoPrazoDeGuarda, prazoAte }: RegistroDeExclusao) {
  // Used as a condition below: if it comes out empty, the parenthesis with the date is dropped and
  // the sentence still reads whole.
  const ate = diaBr(prazoAte)
  // A missing flag is treated like false, so the red warning appears only for a record marked as
  // excluded within the period.
  if (!dentroDoPrazoDeGuarda)
    return <span className="block text-xs text-slate-600">fora do prazo sugerido{ate && ` (terminou em ${ate})`}</span>
  return (
    <span className="flex items-start gap-1 text-xs text-red-700">
      <TriangleAlert aria-hidden size={14} className="shrink-0" />
      excluído ainda dentro do prazo sugerido{ate && ` (até ${ate})`}
    </span>
  )
}

/**
 * The card tolerates incomplete records: a missing code, reason, category, download or list of
 * hashes becomes a dash, and a missing number of people counts as 0. Hashes are cut to 16
 * characters, or 24 for the downloaded package, so they help recognise a file but are not enough
 * to verify it.
 */
function CartaoDaExclusao({ registro }: { registro: RegistroDeExclusao }) {
  const { codigoVerificacao, quantidadeDeSignatarios, download, categoria, hashesOriginais, hashFinal } = registro
  const [rotuloDoDesfecho, desfecho] = desfechoDe(registro)
  const estado = estadoDe(registro)
  return (
    <Cartao className="text-sm">
      <div className="mb-3 flex items-start justify-between gap-3">
        <div className="min-w-0">
          <h3 className="font-semibold break-words text-slate-900">{tituloDo(registro)}</h3>
          <p className="text-xs text-slate-600">
            Código {codigoParaLer(codigoVerificacao) || '—'} ·{' '}
            {quantidadeComNome(quantidadeDeSignatarios ?? 0, 'pessoa', 'pessoas')} no documento
          </p>
        </div>
        <span className="shrink-0">
          <Selo tom={TONS[estado]}>{ESTADOS_DA_EXCLUSAO[estado]}</Selo>
        </span>
      </div>
      <dl className="grid gap-3 sm:grid-cols-2 lg:grid-cols-3">
        <Fato rotulo="Excluído">{quandoEPorQuem(registro.excluidoEm, registro.excluidoPorNome)}</Fato>
        <Fato rotulo="Pacote baixado antes">
          {download ? quandoEPorQuem(download.em, download.porNome) : '—'}
          {download?.hashDoPacote && (
            <span className="block font-mono text-xs text-slate-600">
              SHA-256 {comecoDo(download.hashDoPacote, 24)}
            </span>
          )}
        </Fato>
        <Fato rotulo={rotuloDoDesfecho}>{desfecho}</Fato>
        <Fato rotulo="Motivo">{registro.motivo || '—'}</Fato>
        <Fato rotulo="Tipo e prazo de guarda sugerido">
          {CATEGORIAS_DE_GUARDA[categoria]?.curto ?? '—'}
          <Prazo {...registro} />
        </Fato>
        <Fato rotulo="SHA-256 registrados">
          <span className="block font-mono text-xs">
            {hashesOriginais?.length ? hashesOriginais.map(hash => `original ${comecoDo(hash, 16)}`).join(' · ') : '—'}
          </span>
          {hashFinal && <span className="block font-mono text-xs">final {comecoDo(hashFinal, 16)}</span>}
        </Fato>
      </dl>
    </Cartao>
  )
}

/**
 * Serves as both the starting filter and the value restored when the filters are cleared, so a new
 * filter field has to be added here.
 */
const SEM_FILTRO = { busca: '', estado: '' }

/**
 * The code goes in twice, raw and in its reading format, so either spelling can be searched.
 * Absent fields join as nothing. The text is normalised in the same way as the search, which is
 * what lets the two be compared.
 */
const textoDe = ({ titulo, motivo, excluidoPorNome, codigoVerificacao }: RegistroDeExclusao): string =>
  normalizarTexto([titulo, motivo, excluidoPorNome, codigoVerificacao, codigoParaLer(codigoVerificacao)].join(' '))

export function HistoricoDeExclusoesPage() {
  // No condition is passed, so data.length is the full total and also tells "nothing was excluded"
  // from "nothing matches these filters".
  const { data, carregando, erro } = useCollection('assinaturas_exclusoes')
  const [filtro, filtrar] = useFiltrosDaTela(SEM_FILTRO)
  const { busca, estado } = filtro
  const visiveis = useMemo(() => {
    // Splitting an empty search leaves one empty piece; filter(Boolean) removes it, so the list of
    // words is really empty and the text filter lets all records through.
    const procuradas = normalizarTexto(busca).split(/\s+/).filter(Boolean)
    // Every word must appear, in any order and in any of the joined fields: "cargo ana" keeps a
    // record with "cargo" in the reason and "ana" in the name of who excluded it. The first filter
    // returns a new array, so the sort does not reorder the data held by the reading hook. Records
    // without excluidoEm go to the end.
    return data
      .filter(registro => !estado || estadoDe(registro) === estado)
      .filter(registro => !procuradas.length || procuradas.every(palavra => textoDe(registro).includes(palavra)))
      .sort((a, b) => (b.excluidoEm ?? '').localeCompare(a.excluidoEm ?? ''))
  }, [data, busca, estado])
  return (
    <Pagina>
      <TituloDaPagina subtitulo="O que fica de um documento excluído: quem, quando e por quê. Os arquivos e as pessoas não estão aqui." />
      <FiltrosDaLista
        busca={
          <CaixaDeBusca
            valor={busca}
            aoMudar={texto => filtrar({ busca: texto })}
            placeholder="Documento, código, motivo…"
          />
        }
        filtros={[
          {
            rotulo: 'Situação',
            valor: estado,
            opcoes: ESTADOS_DA_EXCLUSAO,
            todos: 'Todas',
            ordenar: false,
            aoMudar: novo => filtrar({ estado: novo }),
          },
        ]}
        mostrando={visiveis.length}
        total={data.length}
        nomeDoItem={['exclusão', 'exclusões']}
        aoLimpar={() => filtrar(SEM_FILTRO)}
      />
      {erro ? (
        <ErroComTentar mensagem={mensagemDeErro(erro, 'ler o histórico de exclusões')} />
      ) : carregando ? (
        <Esqueleto linhas={3} altura="h-32" />
      ) : visiveis.length ? (
        <ListaLonga itens={visiveis} idDe={({ id }) => id} alturaDoItem={180} className="flex flex-col gap-3 pb-3">
          {registro => <CartaoDaExclusao registro={registro} />}
        </ListaLonga>
      ) : (
        <Vazio titulo={data.length ? 'Nenhuma exclusão com estes filtros.' : 'Nenhum documento foi excluído.'} />
      )}
    </Pagina>
  )
}
