/*
 * Presents the help by subject: a card that opens a module, and the module's page with its
 * articles and aulas grouped by screen. Below the groups come a link that shares all the module's
 * aulas at once and the screens that no article of the module covers. Articles open through the
 * caller's abrirArtigo, while aulas are handed to ListaDeAulas.
 */
import type { Artigo } from '@/data/salas/artigo'
import { comInicialMaiuscula, pluralizar } from '@/data/texto/basico'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { iconeDaSecao } from '@/shell/casca/iconesDasSecoes'
import { enderecoDeAulasAvulsas } from '../aulas/enderecos'
import type { ProgressoDasAulas } from '../aulas/progressoDasAulas'
import { agruparPorTela, type ModuloDaAjuda } from '../modulosDaAjuda'
import { type TelaNaAjuda, tituloCurto } from '../topicosDaAjuda'
import { CompartilharLink } from './CompartilharLink'
import { ListaDeAulas } from './ListaDeAulas'

/**
 * A zero count is dropped together with its separator: a module with three aulas and no artigos
 * shows the aulas alone.
 */
const contagemDoModulo = ({ aulas, artigos }: ModuloDaAjuda): string =>
  [
    aulas.length > 0 && pluralizar(aulas.length, 'aula', 'aulas'),
    artigos.length > 0 && pluralizar(artigos.length, 'artigo', 'artigos'),
  ]
    .filter(Boolean)
    .join(' · ')

export function CartaoDoModulo({ m, abrir }: { m: ModuloDaAjuda; abrir: () => void }) {
  const Icone = iconeDaSecao(m.icone)
  return (
    <button
      type="button"
      onClick={abrir}
      className="cartao flex items-center gap-3 p-3.5 text-left transition-colors hover:border-slate-300 hover:bg-slate-50"
    >
      <Icone aria-hidden size={20} className="shrink-0 text-marca-600" />
      <span className="min-w-0">
        <span className="block font-medium text-slate-900">{m.titulo}</span>
        <span className="block text-xs text-slate-600">{contagemDoModulo(m)}</span>
      </span>
    </button>
  )
}

/** Debaixo do nome da tela, o artigo não o repete. */
const tituloSob = (tela: string, artigo: Artigo) =>
  tituloCurto(artigo) === tela
    ? comInicialMaiuscula(artigo.titulo.slice(tela.length).replace(/^[:\s]+/, '')) || tela
    : artigo.titulo

interface PropsDoModulo {
  m: ModuloDaAjuda
  /** As do menu da pessoa, para abrir dali a que não tem artigo. */
  telas: readonly TelaNaAjuda[]
  empresa: string
  progresso: ProgressoDasAulas
  abrirArtigo: (id: string) => void
}

export function PaginaDoModulo({ m, telas, empresa, progresso, abrirArtigo }: PropsDoModulo) {
  // One article may cover several screens, so their keys are flattened into a single set.
  const comArtigo = new Set(m.artigos.flatMap(artigo => artigo.telas))
  // The module is matched by its title, so modulo and m.titulo must be written exactly alike. If
  // the menu has screens A, B and C in this module and the articles cover A and B, only C is left
  // for the list at the end.
  const soATela = telas.filter(({ chave, modulo }) => modulo === m.titulo && !comArtigo.has(chave))
  return (
    <div className="flex max-w-3xl flex-col gap-5">
      {agruparPorTela([...m.artigos, ...m.aulas]).map(({ chave, rotulo, itens }) => {
        // Articles and aulas are grouped together, so that a screen having only one of the kinds
        // still gets its section. They are told apart again by shape: aulas have 'partes' and
        // articles have 'tarefas'.
        const aulas = itens.filter(item => 'partes' in item)
        // The heading already names the screen, so tituloSob cuts that name off the article's
        // title. Where tituloCurto gives 'Postos' for 'Postos: criar um posto', the button under
        // 'Postos' reads 'Criar um posto'; if nothing is left after the cut, the screen's name
        // stays.
        return (
          <section key={chave} className="flex flex-col gap-2">
            <h3 className="font-semibold text-slate-900">{rotulo}</h3>
            {itens
              .filter(item => 'tarefas' in item)
              .map(artigo => (
                <button
                  key={artigo.id}
                  type="button"
                  onClick={() => abrirArtigo(artigo.id)}
                  className="cartao p-3.5 text-left transition-colors hover:border-slate-300 hover:bg-slate-50"
                >
                  <span className="block font-medium text-slate-900">{tituloSob(rotulo, artigo)}</span>
                  <span className="line-clamp-2 text-slate-600">{artigo.resumo}</span>
                </button>
              ))}
            {aulas.length > 0 && (
              <ListaDeAulas aulas={aulas} empresa={empresa} progresso={progresso} rotulo={`Aulas de ${rotulo}`} />
            )}
          </section>
        )
      })}
      {m.aulas.length > 0 && (
        <CompartilharLink
          caminho={enderecoDeAulasAvulsas(
            m.aulas.map(({ id }) => id),
            empresa,
          )}
          texto={`Aulas: ${m.titulo}`}
          rotuloCopiar={`Copiar o link das aulas de ${m.titulo}`}
        />
      )}
      {soATela.length > 0 && (
        <SecaoDaPagina>
          <h3 className="font-semibold text-slate-900">{m.artigos.length ? 'Outras telas' : 'As telas'}</h3>
          <ul className="mt-2 flex flex-wrap gap-x-5 gap-y-1">
            {soATela.map(({ chave, rotulo }) => (
              <li key={chave} className="alvo-baixo flex items-center">
                <LinkDeRota to={`/app/${chave}`}>{rotulo}</LinkDeRota>
              </li>
            ))}
          </ul>
        </SecaoDaPagina>
      )}
    </div>
  )
}
