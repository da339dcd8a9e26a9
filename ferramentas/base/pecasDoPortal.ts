import type { Rolldown } from 'vite'

type NomeDoGrupo = Extract<Rolldown.CodeSplittingGroup['name'], (...a: never) => unknown>
type Contexto = Parameters<NomeDoGrupo>[1]

const PORTAL = /[\\/]src[\\/]portal[\\/]/
const ATE_A_PRIMEIRA_TELA = /[\\/]portal[\\/](?:moldura[\\/]PortalDaPessoa|inicio[\\/]TelaInicio)\.tsx$/
const ENTRADA_DO_PORTAL = '/src/portal/entrar/PortalPage.tsx'
const MOLDURA_DO_ESCRITORIO = '/src/shell/casca/EntradaDoApp.tsx'

/** O índice dos ícones importa todos eles: quem o usa só leva os que pede pelo nome. */
const INDICE_DOS_ICONES = /[\\/]lucide-react\.m?js$/
const ICONES_PEDIDOS = /import\s*\{([^}]*)\}\s*from\s*["']lucide-react["']/g

function iconesPedidos(codigo: string, indice: string, contexto: Contexto): string[] {
  const pedidos = [...codigo.matchAll(ICONES_PEDIDOS)]
    .flatMap(([, nomes]) => nomes!.split(','))
    .map(nome => nome.trim().split(' ')[0])
  const linhas = contexto.getModuleInfo(indice)?.code?.split('\n') ?? []
  return pedidos.flatMap(nome => {
    const arquivo = linhas.find(linha => new RegExp(`\\b${nome}\\b`).test(linha))?.match(/\/icons\/[\w-]+\.m?js/)?.[0]
    return arquivo ? indice.replace(/\/[^/]+$/, arquivo) : []
  })
}

function alcancadosDe(raiz: string, contexto: Contexto, adiados: RegExp | null): Set<string> {
  const alcancados = new Set<string>()
  const alcancar = (id: string) => {
    if (alcancados.has(id)) return
    alcancados.add(id)
    const modulo = contexto.getModuleInfo(id)
    if (!modulo) return
    // As listas são refeitas a cada pergunta: copiam-se antes da seguinte.
    const { code } = modulo
    const seguintes = [...modulo.importedIds]
    const depois = modulo.dynamicallyImportedIds.filter(adiado => adiados?.test(adiado))
    for (const seguinte of seguintes)
      if (INDICE_DOS_ICONES.test(seguinte)) iconesPedidos(code ?? '', seguinte, contexto).forEach(alcancar)
      else alcancar(seguinte)
    depois.forEach(alcancar)
  }
  alcancar(process.cwd() + raiz)
  return alcancados
}

/**
 * O que o portal divide com o escritório vai à parte: quem abre um contracheque no telefone não baixa o escritório. E o
 * que só outras telas pedem não atrasa a primeira.
 */
export function pecasDoPortal(): NomeDoGrupo {
  let conjuntos: Record<'primeiraTela' | 'portal' | 'escritorio', Set<string>> | undefined
  return (id, contexto) => {
    conjuntos ??= {
      primeiraTela: alcancadosDe(ENTRADA_DO_PORTAL, contexto, ATE_A_PRIMEIRA_TELA),
      portal: alcancadosDe(ENTRADA_DO_PORTAL, contexto, PORTAL),
      escritorio: alcancadosDe(MOLDURA_DO_ESCRITORIO, contexto, null),
    }
    const { primeiraTela, portal, escritorio } = conjuntos
    if (!portal.has(id) || (PORTAL.test(id) && !escritorio.has(id))) return null
    return primeiraTela.has(id) ? 'pecas' : 'papeis'
  }
}
