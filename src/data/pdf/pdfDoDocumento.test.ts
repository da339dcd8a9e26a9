import type { Browser } from '@playwright/test'
import { build } from 'vite'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { abrirNavegador } from '../../../ferramentas/base/navegador'
import { assinaturasDoPapel, lugaresDeAssinatura, secaoDoPapel, tabelaDoPapel } from '../papel/blocos'
import { montarPapel, type Papel } from '../papel/documentoLayout'
import type { LugarDeAssinatura } from './paginas'

let navegador: Browser
let modulo: string

beforeAll(async () => {
  const saida = await build({
    configFile: false,
    logLevel: 'silent',
    publicDir: false,
    build: {
      write: false,
      minify: false,
      lib: { entry: 'src/data/pdf/pdfDoDocumento.ts', formats: ['iife'], name: 'pdf' },
    },
  })
  const [primeira] = Array.isArray(saida) ? saida : []
  modulo = primeira!.output[0].code
  navegador = await abrirNavegador()
}, 90_000)
afterAll(() => navegador?.close())

const linha = (i: number) => `<tr><td>${i}</td><td>${'A ronda terminou sem alteração. '.repeat(1 + (i % 4))}</td></tr>`
const papel: Papel = {
  relatorio: 'documento-da-empresa',
  marca: { empresa: 'Ipê Portaria' },
  titulo: 'Contrato',
  layout: null,
  rodape: 'Uma via para cada parte.',
  corpo:
    secaoDoPapel(
      'Rondas',
      tabelaDoPapel(
        [{ cabecalho: 'Nº' }, { cabecalho: 'Relato' }],
        Array.from({ length: 55 }, (_, i) => linha(i)),
      ),
    ) +
    `<p>${'A contratada responde pelos danos que a sua equipe causar. '.repeat(120)}</p>` +
    lugaresDeAssinatura([
      { marca: 'assinatura_1', nome: 'Zuleica Prado', dica: 'contratante' },
      { marca: 'assinatura_2', nome: 'Ipê Portaria', dica: 'contratada' },
    ]) +
    assinaturasDoPapel([{ nome: 'Testemunha' }]),
}
const paginasDe = (pdf: string) => pdf.match(/\/Type\s*\/Page\b/g)?.length

test.each([
  ['em pé', undefined],
  ['deitado', 'paisagem'],
] as const)(
  'o PDF de um papel %s tem as páginas da impressão, com os lugares de assinar inteiros',
  async (_, orientacao) => {
    const pagina = await navegador.newPage()
    const html = montarPapel({ ...papel, ...(orientacao && { orientacao }) })
    await pagina.setContent('<!doctype html><body></body>')
    await pagina.addScriptTag({ content: modulo })
    const { lugares, pdf } = (await pagina.evaluate(
      `pdf.pdfDoDocumentoComLugares(${JSON.stringify(html).replaceAll('</', '<\\/')}).then(async ({ blob, lugares }) => ({ lugares, pdf: new TextDecoder('latin1').decode(await blob.arrayBuffer()) }))`,
    )) as { lugares: LugarDeAssinatura[]; pdf: string }
    await pagina.setContent(html.replaceAll('window.print()', 'void 0'))
    const impresso = (await pagina.pdf({ preferCSSPageSize: true })).toString('latin1')

    expect(paginasDe(pdf)).toBe(paginasDe(impresso))
    expect(paginasDe(pdf)).toBeGreaterThan(2)
    const [um, dois] = lugares
    expect(um!.pagina).toBeGreaterThan(2)
    expect(dois).toMatchObject({ marca: 'assinatura_2', pagina: um!.pagina, y: um!.y, h: um!.h })
    expect(um!.x + um!.w).toBeLessThan(dois!.x)
    expect(um!.h).toBeCloseTo(16 / (orientacao ? 210 : 297), 2)
  },
  60_000,
)
