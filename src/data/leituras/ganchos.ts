import { consulta, onde, type Restricao } from '@nuvem/cliente/banco'
import { copiarComId } from '@nuvem/cliente/listasPorAbrir'
import { type Consulta, type DocumentoDaConsulta, mesmoAlvo } from '@nuvem/cliente/referencias'
import { origemDoDocumento } from '@nuvem/cliente/vista'
import { passaNosFiltros } from '@nuvem/comum/consulta'
import { ErroDaNuvem } from '@nuvem/comum/erros'
import type { DadosCrus } from '@nuvem/comum/valores'
import { useEffect, useMemo, useRef, useState, useSyncExternalStore } from 'react'
import { aoTrocarDeAmbiente, lerOrgIdAtual } from '@/sessao/ambiente'
import { lerAtorAtual } from '@/sessao/atual'
import { useAuth } from '@/sessao/contexto'
import { classeDoErro } from '@/sessao/erros/classes'
import type { Ator } from '@/sessao/permissoes/ator'
import type { LeituraPeloNome, Registro, RespostaDaColecao, RespostaDoDocumento } from './colecoes'
import { escutar } from './escutar'
import { useNovaTentativa } from './lerDeNovo'
import { comOsFiltrosDaPessoa, consultaDaPessoa, type DecisaoDoPortao, podeLerColecao, textoSemAcesso } from './portao'
import { colecaoDoAmbiente, docDoAmbiente, semColecao } from './referencias'

// Um documento que não mudou dá sempre o mesmo registro: as linhas de uma lista grande não se redesenham à toa.
const registros = new WeakMap<DocumentoDaConsulta, Registro>()
const documentos = new WeakMap<object, DocumentoDaConsulta>()

export function comoRegistro<T extends Registro>(doc: DocumentoDaConsulta): T {
  let registro = registros.get(doc)
  if (!registro) {
    registro = copiarComId(doc.data(), doc.id)
    registros.set(doc, registro)
    documentos.set(registro, doc)
  }
  return registro as T
}

/** Diz se um registro é o mesmo que se leu noutro dia. Nula se o que ele tem não veio assim do servidor. */
export function origemDoRegistro(registro: object) {
  const doc = documentos.get(registro)
  return doc ? origemDoDocumento(doc) : null
}

export const useAmbiente = (): string => useSyncExternalStore(aoTrocarDeAmbiente, lerOrgIdAtual)

interface Perguntas {
  alvo: Consulta | null
  /** O que a tela pediu, sem os filtros de quem pede. */
  pedida: Consulta | null
}

/** Os mesmos objetos enquanto a pergunta for a mesma: quem chama pode refazer as restrições a cada desenho da tela. */
function useMesmasPerguntas(novas: Perguntas): Perguntas {
  const guardadas = useRef(novas)
  if (!mesmoAlvo(guardadas.current.alvo, novas.alvo)) guardadas.current = novas
  return guardadas.current
}

interface EstadoDaConsulta<T> extends Perguntas {
  vez: number
  data: T[]
  erro: Error | null
  atrasada: boolean
}

const NADA: never[] = []
const VAZIO = { alvo: null, pedida: null, vez: 0, data: NADA, erro: null, atrasada: false }
const NAO_CONSEGUE_LER = new ErroDaNuvem('unavailable', 'O servidor está com dificuldade para responder.')
const ESPERANDO = { data: NADA, carregando: true, erro: null }

/** O que uma tela já lia, sem o que deixou de poder ler. */
function aindaAoAlcance<T extends Registro>(lidos: T[], alvo: Consulta, pedida: Consulta): T[] {
  const doAcesso = alvo.crua.filtros.slice(pedida.crua.filtros.length)
  return lidos.filter(lido => passaNosFiltros(doAcesso, { id: lido.id, dados: lido as unknown as DadosCrus }))
}

interface OpcoesDaConsulta extends Partial<Pick<Perguntas, 'pedida'>> {
  /** Como em `useColecaoConferida`. */
  conferida?: boolean
}

export function useConsulta<T extends Registro>(
  nova: Consulta | null,
  etiqueta: string,
  { conferida = false, pedida: novaPedida = null }: OpcoesDaConsulta = {},
): RespostaDaColecao<T> {
  const { alvo, pedida } = useMesmasPerguntas({ alvo: nova, pedida: novaPedida })
  const [estado, setEstado] = useState<EstadoDaConsulta<T>>(VAZIO)
  const deste = estado.alvo === alvo
  const vez = useNovaTentativa(deste ? estado.erro : null, !deste)
  const [comOutrosDireitos, setComOutrosDireitos] = useState(0)
  // biome-ignore lint/correctness/useExhaustiveDependencies: com outros direitos, a mesma pergunta faz-se de novo
  useEffect(() => {
    if (!alvo) {
      setEstado(VAZIO)
      return
    }
    const pediu = lerAtorAtual()
    let vistos: readonly DocumentoDaConsulta[] | null = null
    return escutar(
      alvo,
      { incluirEstado: conferida },
      {
        next({ docs, daCopia, atrasada }) {
          if (docs !== vistos && !(conferida && daCopia && !vistos)) {
            vistos = docs
            setEstado({ alvo, pedida, vez, data: docs.map(comoRegistro<T>), erro: null, atrasada })
          } else if (conferida)
            // O que o servidor já confirmou continua à vista; o que nunca confirmou é uma leitura que falhou.
            setEstado(antes => {
              if (antes.alvo === alvo && antes.vez === vez)
                return antes.atrasada === atrasada ? antes : { ...antes, atrasada }
              return atrasada ? { alvo, pedida, vez, data: NADA, erro: NAO_CONSEGUE_LER, atrasada } : antes
            })
        },
        error: erro => {
          // Quem perdeu o acesso e já o tem de volta pede o mesmo que pedia, e nada mais o faria pedir de novo.
          if (classeDoErro(erro) === 'permission-denied' && lerAtorAtual() !== pediu) {
            setComOutrosDireitos(vezes => vezes + 1)
            return
          }
          // Quem sai leva as leituras junto: não é uma falha.
          if (classeDoErro(erro) !== 'unauthenticated') console.error(etiqueta, erro)
          setEstado({ alvo, pedida, vez, data: NADA, erro, atrasada: false })
        },
      },
    )
  }, [alvo, pedida, vez, comOutrosDireitos, etiqueta, conferida])
  return useMemo(() => {
    if (!alvo) return { data: NADA, carregando: false, erro: null }
    if (estado.alvo === alvo && estado.vez === vez) {
      const { data, erro, atrasada } = estado
      return { data, carregando: false, erro, ...(conferida && atrasada && !erro && { porAtualizar: true }) }
    }
    // Só mudou o que a pessoa pode ler: a janela que ela tem aberta sobre estes registros não se fecha por isso.
    if (pedida && !conferida && !estado.erro && mesmoAlvo(estado.pedida, pedida))
      return { data: aindaAoAlcance(estado.data, alvo, pedida), carregando: false, erro: null, porAtualizar: true }
    // Ao mudar um filtro a lista anterior fica até a nova chegar; a de outra coleção ou de outro ambiente, nunca.
    return { ...ESPERANDO, data: estado.alvo?.caminho === alvo.caminho ? estado.data : NADA }
  }, [alvo, pedida, vez, estado, conferida])
}

const jaAvisadas = new Set<string>()

function avisarSemAcesso(colecao: string): void {
  if (jaAvisadas.has(colecao)) return
  jaAvisadas.add(colecao)
  console.info(`[useCollection] ${textoSemAcesso(colecao)}`)
}

function decidir(colecao: string, ator: Ator | null, ambiente: string): DecisaoDoPortao {
  if (colecao === semColecao) return 'assina'
  // Entre a troca do ambiente e a chegada dos direitos nele, os que se conhecem são os do anterior.
  return ator && ator.orgId === ambiente ? podeLerColecao(colecao, ator) : 'espera'
}

function useRegistros<T extends Registro>(
  colecao: string,
  restricoes: Restricao[],
  conferida: boolean,
): RespostaDaColecao<T> {
  const { user, ator } = useAuth()
  const ambiente = useAmbiente()
  const decisao = decidir(colecao, ator, ambiente)
  useEffect(() => {
    if (decisao === 'nao') avisarSemAcesso(colecao)
  }, [decisao, colecao])

  const le = user && ator && colecao !== semColecao && decisao === 'assina'
  const pedida = le ? consulta(colecaoDoAmbiente(colecao), ...restricoes) : null
  const alvo = pedida && ator && comOsFiltrosDaPessoa(ator, colecao, pedida)
  const resposta = useConsulta<T>(alvo, `[useCollection:${colecao}]`, { conferida, pedida })
  if (decisao === 'espera') return ESPERANDO
  return decisao === 'nao' ? { ...resposta, semAcesso: textoSemAcesso(colecao) } : resposta
}

/** Os registros de uma coleção, ao vivo, já limitados ao que a pessoa pode receber. */
export const useCollection = (<T extends Registro>(colecao: string, ...restricoes: Restricao[]) =>
  useRegistros<T>(colecao, restricoes, false)) as LeituraPeloNome<'colecao', Restricao[]>

/** Para quem tira conclusões do que não veio: a cópia do aparelho só vale depois de o servidor responder uma vez. */
export const useColecaoConferida = (<T extends Registro>(colecao: string, ...restricoes: Restricao[]) =>
  useRegistros<T>(colecao, restricoes, true)) as LeituraPeloNome<'colecao', Restricao[]>

interface EstadoDoDocumento<T> {
  chave: string
  vez: number
  data: T | null
  erro: Error | null
  semCopia?: boolean
}

type Id = string | null | undefined

function useDocumento<T extends Registro>(colecao: string, id: Id): RespostaDoDocumento<T> {
  const { user, carregando: entrando } = useAuth()
  const ambiente = useAmbiente()
  const pedido = colecao !== semColecao && !!id
  const chave = user && ambiente && pedido ? `${ambiente}/${colecao}/${id}` : ''
  const [estado, setEstado] = useState<EstadoDoDocumento<T> | null>(null)
  const deste = estado?.chave === chave ? estado : null
  const vez = useNovaTentativa(deste?.erro, !!chave && (!deste || !!deste.semCopia))
  const atual = deste?.vez === vez ? deste : null
  // Enquanto não se sabe, ouve-se também o servidor confirmar que ele não existe.
  const semCopia = atual?.semCopia ?? false
  useEffect(() => {
    if (!chave || !id) {
      setEstado(null)
      return
    }
    return escutar(
      docDoAmbiente(colecao, id),
      { incluirEstado: semCopia },
      {
        next: lido =>
          setEstado(
            lido.exists()
              ? { chave, vez, data: { ...lido.data(), id } as T, erro: null }
              : { chave, vez, data: null, erro: null, semCopia: lido.daCopia },
          ),
        error: erro => setEstado({ chave, vez, data: null, erro }),
      },
    )
  }, [chave, vez, colecao, id, semCopia])
  return {
    data: atual?.data ?? null,
    carregando: (entrando && pedido) || (!!chave && !atual),
    erro: atual?.erro ?? null,
    ...(semCopia && { semCopia }),
  }
}

/** Um documento, ao vivo. */
export const useDoc = useDocumento as LeituraPeloNome<'documento', [id: Id]>

function useRegistrosDoCliente<T extends Registro>(colecao: string, clienteId: Id): RespostaDaColecao<T> {
  const { ator, carregando: entrando } = useAuth()
  const ambiente = useAmbiente()
  const pedido = colecao !== semColecao && !!clienteId
  const alvo = ator && ambiente && pedido ? consultaDaPessoa(ator, colecao, onde('clienteId', '==', clienteId)) : null
  const resposta = useConsulta<T>(alvo, `[portal:${colecao}]`)
  return entrando && pedido ? ESPERANDO : resposta
}

/** Os registros de um cliente, para o portal dele: quem decide o que ele vê é o servidor. */
export const useColecaoDoCliente = useRegistrosDoCliente as LeituraPeloNome<'colecao', [clienteId: Id]>

interface EstadoDosDocumentos<T> {
  chave: string
  porId: Record<string, T>
  /** Quem os pede mostra os que vieram; é a moldura que diz que falta algum. */
  erro: Error | null
}

const SEM_DOCUMENTOS: Record<string, never> = {}

function useDocumentos<T extends Registro>(colecao: string, ids: readonly Id[]): Record<string, T> {
  const { user } = useAuth()
  const ambiente = useAmbiente()
  const pedidos = [...new Set(ids.filter(id => !!id))].sort().join('|')
  const chave = user && ambiente && colecao !== semColecao && pedidos ? `${ambiente}/${colecao}/${pedidos}` : ''
  const [estado, setEstado] = useState<EstadoDosDocumentos<T>>({ chave: '', porId: {}, erro: null })
  const vez = useNovaTentativa(estado.chave === chave ? estado.erro : null, false)
  // biome-ignore lint/correctness/useExhaustiveDependencies: de outra vez, pergunta-se o mesmo
  useEffect(() => {
    setEstado(antes => ({ chave, porId: antes.chave === chave ? antes.porId : {}, erro: null }))
    if (!chave) return
    const trocar = (id: string, registro?: T, falha: Error | null = null) =>
      setEstado(({ porId: { [id]: _, ...outros }, erro }) => ({
        chave,
        porId: registro ? { ...outros, [id]: registro } : outros,
        erro: erro ?? falha,
      }))
    const paradas = pedidos.split('|').map(id =>
      escutar(docDoAmbiente(colecao, id), {
        next: lido => trocar(id, lido.exists() ? ({ ...lido.data(), id } as T) : undefined),
        error: erro => trocar(id, undefined, erro),
      }),
    )
    return () => {
      for (const parar of paradas) parar()
    }
  }, [chave, vez, colecao, pedidos])
  return estado.chave === chave ? estado.porId : SEM_DOCUMENTOS
}

/** Vários documentos pelo id, ao vivo; os que não existem ficam de fora. */
export const useDocumentosPorId = useDocumentos as LeituraPeloNome<'porId', [ids: readonly Id[]]>
