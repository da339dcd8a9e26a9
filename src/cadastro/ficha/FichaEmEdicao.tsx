/*
 * Draws an open record with its header, tabs and save bar, and runs saving and discarding. The tab
 * parts share one `ficha`, so a single save covers what was changed in several tabs. A save waits
 * for the reading of the post and then calls `naTela.salvar`; the result either leads to the tab
 * with the faulty field or ends in a toast or a lasting notice, and a new person's id goes up
 * through `aoCriar`. Visited tabs stay mounted while hidden, so that moving between them loses
 * nothing half typed.
 */
import { Activity, type ComponentType, Suspense, useEffect, useEffectEvent, useState } from 'react'
import { useOfertaDoPrimeiroMes } from '@/beneficios/ficha/ofertaDoPrimeiroMes'
import { hoje as diaDeHoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { useDepoisDeLer } from '@/data/leituras/useDepoisDeLer'
import { juntarClasses } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selo } from '@/data/ui/avisos/Selo'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { cobrarCampoSemValor } from '@/data/ui/formulario/camposSemValor'
import { irAoPrimeiroErro } from '@/data/ui/formulario/useErrosDoFormulario'
import { useEsperaDaRede } from '@/data/ui/formulario/useEsperaDaRede'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { SE_JA_SE_PUBLICOU } from '@/escalas/agenda/turno'
import { ErrorBoundary } from '@/shell/erros/ErrorBoundary'
import { tempoDeCasaDaFicha } from '../lista/tempoDeCasa'
import { dataDaSaida, estaAtivaEm, situacaoNaData } from '../situacaoDaPessoa'
import { CabecalhoDaFicha, type FatoDaFicha } from './CabecalhoDaFicha'
import { useFotoDaFicha } from './FotoDaFicha'
import { lotacaoOuUltima, semPostoNaFicha } from './lotacaoOuUltima'
import { MenuDeImpressao } from './MenuDeImpressao'
import { fraseDasFalhas } from './salvarFicha'
import type { ChaveDaAba, FichaAberta, PropsDaAba } from './tipos'
import type { FichaNaTela } from './useFicha'

/**
 * `chave` is also the value of `aba` in the address, so renaming one makes existing links fall
 * back to the first tab.
 */
export interface Aba {
  chave: ChaveDaAba
  titulo: string
  /**
   * De cima para baixo. Cada parte recebe `ficha` (contrato.ts) e desenha os seus próprios cartões (`SecaoDaPagina`).
   * Para pôr algo numa aba, some o componente aqui; uma aba sem partes não aparece.
   */
  partes: readonly ComponentType<PropsDaAba>[]
  /** Serve também a quem só lê o quadro da equipe. */
  noQuadro?: true
}

/**
 * A failure that stays on screen until the next save or a discard clears it. With `existenteId`,
 * the notice also links to the record that already exists.
 */
export interface Falha {
  /** A ficha de que se fala. */
  ficha: string | null
  texto: string
  existenteId?: string
}

const fatosDaFicha = (ficha: FichaAberta, hoje: string): FatoDaFicha[] => {
  const { guardada, lotacao, lotacaoGuardada, postos } = ficha
  if (!guardada) return []
  // The last known post is looked up only when there is neither a saved assignment nor a post
  // chosen in the form; a current choice must not be hidden by an old one.
  const ultima = lotacaoGuardada || lotacao.postoId ? undefined : lotacaoOuUltima(ficha)
  // The name is sought in the list of posts, then in the last assignment, then in `semNome`.
  // Example: the form has a `postoId` that is not in `postos` yet; the saved assignment's
  // `postoNome` is shown, or a dash if there is none.
  const posto = postos.find(({ id }) => id === (ultima?.postoId ?? lotacao.postoId))
  // A departure dated today still reads "Sai em", since only a date before `hoje` counts as past.
  // Both are compared as text, which relies on year-first, zero-padded dates.
  const saida = dataDaSaida(guardada)
  // Quem tem um posto não está na reserva, ainda que o posto esteja por ler.
  const semNome = lotacao.postoId ? lotacaoGuardada?.postoNome || '—' : semPostoNaFicha(ficha, 'Reserva técnica')
  return [
    { rotulo: 'Posto', valor: posto?.nome || ultima?.postoNome || semNome },
    { rotulo: 'Admissão', valor: diaBr(guardada.admissao ?? '') || 'Não informada' },
    ...(saida
      ? [{ rotulo: saida < hoje ? 'Saiu em' : 'Sai em', valor: diaBr(saida) }]
      : [{ rotulo: 'Tempo de casa', valor: tempoDeCasaDaFicha(guardada, hoje) }]),
  ]
}

export interface PropsDaFichaAberta {
  naTela: Extract<FichaNaTela, { estado: 'aberta' }>
  abas: readonly Aba[]
  /** A aba do endereço. */
  pedida: string | null
  irParaAba: (aba: ChaveDaAba) => void
  aoCriar: (id: string) => void
  falha: Falha | null
  aoFalhar: (falha: Falha | null) => void
}

// A aba do campo pode ainda não estar desenhada.
const ESPERA_DA_ABA_MS = 80

/** Salva e conta o que aconteceu: em poucas palavras quando deu certo, num aviso que fica quando não deu. */
function useSalvar({ naTela, aoCriar, aoFalhar }: PropsDaFichaAberta) {
  const notify = useToast()
  const { ficha, leituraDoPosto } = naTela
  const oferecerPrimeiroMes = useOfertaDoPrimeiroMes()
  const { gravar, gravando } = useGravacao()
  // Sem os colegas do posto, a escala proposta daria à pessoa o dia de outro.
  const salvar = useDepoisDeLer(leituraDoPosto, () => naTela.salvar())
  // The old failure is cleared first, so that a retry does not run under the notice of the attempt
  // before it.
  async function salvarEContar() {
    aoFalhar(null)
    const resultado = await salvar()
    // A result with `mensagem` was stopped by a field. The tab has to change before the search for
    // the first error, as the field may sit in a tab not yet on screen.
    if ('mensagem' in resultado) {
      notify(resultado.mensagem, 'error')
      ficha.irParaAba(resultado.aba)
      setTimeout(irAoPrimeiroErro, ESPERA_DA_ABA_MS)
      return null
    }
    // `ficha` is the one captured when the save began, so a null id still means a creation even
    // though the result now brings an id.
    const nova = ficha.id === null
    const { id, salvas, falhas, publicar } = resultado
    // A save can work in part: `id` may come together with `falhas`. The notice is then tied to
    // that id, and `aoCriar` still runs below, so it remains visible when the screen moves to the
    // created record.
    if (falhas.length) {
      const existenteId = falhas.find(falha => falha.existenteId)?.existenteId
      aoFalhar({ ficha: id, texto: fraseDasFalhas(nova, resultado), ...(existenteId && { existenteId }) })
    } else if (nova) notify(`${ficha.form.nome.trim()} foi cadastrado(a).`)
    else notify(publicar ? `Ficha salva. ${SE_JA_SE_PUBLICOU}` : 'Ficha salva.')
    if (nova && id) aoCriar(id)
    const admitida = nova || ficha.contratadaEm !== null
    // The offer is made for a new record or one with `contratadaEm` set, and only if the 'ficha'
    // part was saved. The id comes from the result, since a new record has none of its own. It is
    // not awaited, so the save ends without waiting for an answer.
    if (id && admitida && salvas.includes('ficha')) void oferecerPrimeiroMes({ ...ficha.form, id })
    return null
  }
  return { salvarEContar: () => void gravar(salvarEContar, 'salvar a ficha'), salvando: gravando || naTela.salvando }
}

export function FichaEmEdicao(props: PropsDaFichaAberta) {
  const { naTela, pedida, irParaAba, falha, aoFalhar } = props
  const { ficha, alterada } = naTela
  const { form, guardada, pode, empresas } = ficha
  const hoje = diaDeHoje()
  // Without `pode.lerTudo`, just the tabs marked `noQuadro` remain; a tab with no parts is dropped
  // for everyone.
  const abas = props.abas.filter(({ partes, noQuadro }) => partes.length > 0 && (pode.lerTudo || noQuadro))
  // An `aba` that is unknown, or filtered out for this reader, falls back to the identification
  // tab. That tab must therefore keep `noQuadro` and at least one part.
  const aba = abas.find(({ chave }) => chave === pedida)?.chave ?? 'identificacao'
  const [abertas, setAbertas] = useState<ReadonlySet<ChaveDaAba>>(new Set())
  // Adds a tab on its first visit; the check stops the render from repeating. Example: opening on
  // 'identificacao' and going to 'contrato' mounts those two, and the other tabs are not rendered
  // until asked for.
  if (!abertas.has(aba)) setAbertas(new Set([...abertas, aba]))
  // O texto pela metade só existe no campo: descartar refaz os campos.
  const [descartes, setDescartes] = useState(0)
  const { salvarEContar, salvando } = useSalvar(props)
  const espera = useEsperaDaRede(salvando)
  const nova = ficha.id === null
  // Either permission is enough for the save bar. A new record shows the bar from the start, with
  // its button disabled until something changes.
  const podeSalvar = pode.editar || pode.lotacao

  async function descartar() {
    const confirmou = await pedirConfirmacao({
      titulo: 'Descartar o que você mudou?',
      mensagem: nova ? 'A ficha volta a ficar em branco.' : 'A ficha volta a mostrar o que está salvo.',
      tom: 'atencao',
      confirmar: 'Descartar',
    })
    if (!confirmou) return
    naTela.descartar()
    // The counter is the `key` of the block inside each opened tab. Going from 0 to 1 makes React
    // unmount those blocks and build new ones, hidden tabs included.
    setDescartes(n => n + 1)
    aoFalhar(null)
  }

  const aoTeclar = useEffectEvent((evento: KeyboardEvent) => {
    // With Caps Lock on, the key arrives as 'S', hence the lower case. `metaKey` is Command on a
    // Mac.
    if (evento.key.toLowerCase() !== 's' || !(evento.ctrlKey || evento.metaKey)) return
    // Comes before the checks below, so the browser's own save dialog stays closed even when there
    // is nothing to save.
    evento.preventDefault()
    if (alterada && !salvando && !cobrarCampoSemValor(null)) salvarEContar()
  })
  // The listener is attached once. `aoTeclar` is an effect event and reads the current `alterada`
  // and `salvando`, so neither belongs in the dependencies.
  useEffect(() => {
    const ouvir = (evento: KeyboardEvent) => aoTeclar(evento)
    addEventListener('keydown', ouvir)
    return () => removeEventListener('keydown', ouvir)
  }, [])

  // React carries `invalid` from a field up to its tab's block, so a field refused in a hidden tab
  // brings that tab forward.
  return (
    <>
      <CabecalhoDaFicha
        ficha={form}
        foto={useFotoDaFicha(ficha)}
        nova={nova}
        empresa={empresas.find(({ id }) => id === form.empresaId)?.nome}
        situacao={
          guardada && <Selo tom={estaAtivaEm(guardada, hoje) ? 'ok' : 'neutro'}>{situacaoNaData(guardada, hoje)}</Selo>
        }
        fatos={fatosDaFicha(ficha, hoje)}
        acoes={<MenuDeImpressao ficha={ficha} alterada={alterada} />}
      />
      <Segmentos
        rotulo="Partes da ficha"
        valor={aba}
        opcoes={abas.map(({ chave, titulo }) => ({ id: chave, nome: titulo }))}
        aoMudar={irParaAba}
      />
      {falha && (
        <Aviso
          gravidade="impede"
          papel="alert"
          acoes={
            falha.existenteId && (
              <LinkDeRota to={`/app/funcionarios?ficha=${falha.existenteId}`}>Abrir a ficha que já existe</LinkDeRota>
            )
          }
        >
          {falha.texto}
        </Aviso>
      )}
      {/* Quem vem de um botão de outra aba perde-o de vista, e ouve a que se abriu. */}
      <section tabIndex={-1} aria-label={abas.find(({ chave }) => chave === aba)?.titulo} className="outline-none">
        {abas
          .filter(({ chave }) => abertas.has(chave))
          .map(({ chave, partes }) => (
            <Activity key={chave} mode={chave === aba ? 'visible' : 'hidden'}>
              <div
                key={descartes}
                data-abre-ao-cobrar
                onInvalid={() => irParaAba(chave)}
                className="flex flex-col gap-4"
              >
                {/* Uma aba que não chega do servidor não leva o que se escreveu nas outras, nem o "Salvar". */}
                <ErrorBoundary>
                  <Suspense fallback={<Esqueleto linhas={3} altura="h-24" />}>
                    {partes.map((Parte, i) => (
                      <Parte key={i} ficha={ficha} />
                    ))}
                  </Suspense>
                </ErrorBoundary>
              </div>
            </Activity>
          ))}
      </section>
      {podeSalvar && (alterada || salvando || nova) && (
        <div className="sticky bottom-3 z-10 flex flex-wrap items-center justify-end gap-2 rounded-lg border border-slate-300 bg-white px-4 py-2.5 shadow-lg">
          <span role="status" className={juntarClasses('mr-auto text-sm text-amber-800', !espera && 'max-sm:sr-only')}>
            {espera || (alterada && 'Alterações não salvas.')}
          </span>
          {alterada && (
            <Botao variante="fantasma" disabled={salvando} onClick={() => void descartar()}>
              Descartar
            </Botao>
          )}
          <Botao disabled={!alterada || salvando} onClick={() => salvarEContar()}>
            {salvando ? 'Salvando…' : nova ? 'Cadastrar' : 'Salvar'}
          </Botao>
        </div>
      )}
    </>
  )
}
