import type { Rolldown } from 'vite'

type NomeDoGrupo = Extract<Rolldown.CodeSplittingGroup['name'], (...a: never) => unknown>
type Contexto = Parameters<NomeDoGrupo>[1]

/** O nome de um módulo leva sempre "/", também no Windows. */
const daqui = (caminho: string): string => process.cwd().replaceAll('\\', '/') + caminho

const PAGINA = daqui('/src/principal.tsx')
const SALAS = daqui('/src/telas.ts')
const MOLDURA_DO_ESCRITORIO = daqui('/src/shell/casca/EntradaDoApp.tsx')
const ENTRADA_DO_PORTAL = daqui('/src/portal/entrar/PortalPage.tsx')
const PORTAL = /[\\/]src[\\/]portal[\\/]/
const ATE_A_PRIMEIRA_TELA = /[\\/]portal[\\/](?:moldura[\\/]PortalDaPessoa|inicio[\\/]TelaInicio)\.tsx$/

/** O índice dos ícones importa todos eles: quem o usa só leva os que pede pelo nome. */
const INDICE_DOS_ICONES = /[\\/]lucide-react\.m?js$/
const ICONES_PEDIDOS = /import\s*\{([^}]*)\}\s*from\s*["']lucide-react["']/g

/** No `telas.ts` de cada sala, as páginas que se abrem por um link, sem conta. */
const PAGINAS_DOS_LINKS = /\bpublicas:\s*\{([^{}]*)\}/
const IMPORTADAS = /import\(["']\.(\/[^"']+)["']\)/g

interface Modulo {
  codigo: string
  importa: readonly string[]
  /** O que só pede depois de aberto. */
  pede: readonly string[]
}

/** Quem usa quem, em toda a página. */
class Modulos {
  readonly #lidos = new Map<string, Modulo>()

  constructor(private readonly contexto: Contexto) {}

  ler(id: string): Modulo {
    const lido = this.#lidos.get(id)
    if (lido) return lido
    const info = this.contexto.getModuleInfo(id)
    const codigo = info?.code ?? ''
    // As listas são refeitas a cada pergunta: copiam-se antes da seguinte.
    const [importa, pede] = [[...(info?.importedIds ?? [])], [...(info?.dynamicallyImportedIds ?? [])]]
    const modulo = {
      codigo,
      importa: importa.flatMap(outro => (INDICE_DOS_ICONES.test(outro) ? this.#iconesPedidos(codigo, outro) : outro)),
      pede,
    }
    this.#lidos.set(id, modulo)
    return modulo
  }

  alcancadosDe(raiz: string, adiados: (id: string) => boolean = () => false): Set<string> {
    const alcancados = new Set([raiz])
    // O que se junta a um conjunto que se percorre também é percorrido.
    for (const id of alcancados) {
      const { importa, pede } = this.ler(id)
      for (const seguinte of importa) alcancados.add(seguinte)
      for (const adiado of pede) if (adiados(adiado)) alcancados.add(adiado)
    }
    return alcancados
  }

  #iconesPedidos(codigo: string, indice: string): string[] {
    const pedidos = [...codigo.matchAll(ICONES_PEDIDOS)]
      .flatMap(([, nomes]) => nomes!.split(','))
      .map(nome => nome.trim().split(' ')[0])
    const linhas = this.contexto.getModuleInfo(indice)?.code?.split('\n') ?? []
    return pedidos.flatMap(nome => {
      const arquivo = linhas.find(linha => new RegExp(`\\b${nome}\\b`).test(linha))?.match(/\/icons\/[\w-]+\.m?js/)?.[0]
      return arquivo ? indice.replace(/\/[^/]+$/, arquivo) : []
    })
  }
}

function paginasDosLinks(modulos: Modulos): string[] {
  return modulos.ler(SALAS).importa.flatMap(sala => {
    const { codigo, pede } = modulos.ler(sala)
    const [, publicas = ''] = PAGINAS_DOS_LINKS.exec(codigo) ?? []
    const caminhos = [...publicas.matchAll(IMPORTADAS)].map(([, caminho]) => `${caminho}.`)
    return pede.filter(id => id !== ENTRADA_DO_PORTAL && caminhos.some(caminho => id.includes(caminho)))
  })
}

/** O que o escritório tem em arquivos que toda tela dele abre. */
interface EmComum {
  daCasca: RegExp
  /** Quantos dos pedaços que a página pede usam o que está no arquivo comum a todos. */
  minimoDePedacos: number
}

/**
 * O que as páginas leves dividem com o escritório vai à parte: quem abre um contracheque no telefone, ou responde a um
 * convite, não baixa as regras de acesso de todas as salas.
 */
export function pecasLeves({ daCasca, minimoDePedacos }: EmComum): { doPortal: NomeDoGrupo; dosLinks: NomeDoGrupo } {
  let modulos: Modulos | undefined
  const comOsModulos = (dividir: (modulos: Modulos) => (id: string) => string | null): NomeDoGrupo => {
    let nomeDe: ReturnType<typeof dividir> | undefined
    return (id, contexto) => {
      modulos ??= new Modulos(contexto)
      nomeDe ??= dividir(modulos)
      return nomeDe(id)
    }
  }

  return {
    doPortal: comOsModulos(modulos => {
      const portal = modulos.alcancadosDe(ENTRADA_DO_PORTAL, id => PORTAL.test(id))
      const escritorio = modulos.alcancadosDe(MOLDURA_DO_ESCRITORIO)
      // O que só outras telas pedem não atrasa a primeira.
      const primeiraTela = modulos.alcancadosDe(ENTRADA_DO_PORTAL, id => ATE_A_PRIMEIRA_TELA.test(id))
      return id => {
        if (!portal.has(id) || (PORTAL.test(id) && !escritorio.has(id))) return null
        return primeiraTela.has(id) ? 'pecas' : 'papeis'
      }
    }),

    dosLinks: comOsModulos(modulos => {
      const pedacos = new Set([...modulos.alcancadosDe(PAGINA, () => true)].flatMap(id => modulos.ler(id).pede))
      const usos = new Map<string, number>()
      for (const pedaco of pedacos) {
        const deTodas = pedaco === MOLDURA_DO_ESCRITORIO || daCasca.test(pedaco)
        for (const id of modulos.alcancadosDe(pedaco))
          usos.set(id, (usos.get(id) ?? 0) + (deTodas ? minimoDePedacos : 1))
      }
      const alcancados = new Set(paginasDosLinks(modulos).flatMap(id => [...modulos.alcancadosDe(id)]))
      return id => (alcancados.has(id) && usos.get(id)! >= minimoDePedacos ? 'dosLinks' : null)
    }),
  }
}
