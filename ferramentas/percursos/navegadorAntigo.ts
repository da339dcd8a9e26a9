import { createRequire } from 'node:module'
import type { CompatData, Identifier, SupportBlock } from '@mdn/browser-compat-data'
import type { Page } from '@playwright/test'
import { NAVEGADORES } from '../base/navegadores'

const { api, javascript }: CompatData = createRequire(import.meta.url)('@mdn/browser-compat-data')

const falta = (onde: SupportBlock | undefined) =>
  !!onde &&
  Object.entries(NAVEGADORES).some(([navegador, versao]) => {
    const desde = [onde[navegador as keyof typeof NAVEGADORES] ?? []].flat()
    return !desde.some(
      ({ version_added, flags }) => !flags && Number.parseFloat(`${version_added}`.replace('≤', '')) <= Number(versao),
    )
  })

const DONOS = { ...api, ...javascript.builtins } as Record<string, Identifier>

/** "URLPattern", "HTMLElement.showPopover", "URL.canParse_static". */
const FALTAM = Object.entries(DONOS).flatMap(([dono, { __compat, ...deles }]) => [
  ...(falta(__compat?.support) ? [dono] : []),
  ...Object.entries(deles).flatMap(([nome, dele]) => (falta(dele.__compat?.support) ? `${dono}.${nome}` : [])),
])

const ESTATICA = /_static$/

/** O que se chama pelo nome do dono, como `URL.canParse`, e o mais antigo dos navegadores não tem. */
export const CHAMADAS_QUE_FALTAM = FALTAM.filter(nome => ESTATICA.test(nome)).map(nome => nome.replace(ESTATICA, ''))

/** É por ela que os percursos sabem o que se vê. */
const DOS_PERCURSOS = 'Element.checkVisibility'

/** Da próxima vez que a página abrir, falta-lhe tudo o que o mais antigo dos navegadores não tem. */
export const envelhecer = (pagina: Page) =>
  pagina.addInitScript(
    nomes => {
      const global = globalThis as unknown as Record<string, { prototype?: object } | undefined>
      for (const inteiro of nomes) {
        const [doDono, dono = 'Window'] = inteiro.split('.').reverse() as [string, string?]
        const nome = doDono.replace('_static', '')
        const classe = dono === 'TypedArray' ? Object.getPrototypeOf(Uint8Array) : global[dono]
        const chave = nome.startsWith('@@') ? Symbol[nome.slice(2) as 'iterator'] : nome
        // `Response.json` não é o `json` de cada resposta.
        const deCada = nome === doDono && classe?.prototype
        for (const lugar of [classe, deCada, dono === 'Window' && globalThis])
          if (lugar) Reflect.deleteProperty(lugar, chave)
      }
    },
    FALTAM.filter(nome => nome !== DOS_PERCURSOS),
  )
