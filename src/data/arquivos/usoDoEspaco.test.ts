/*
 * Covers how storage usage is sorted into categories, read from a possibly damaged document,
 * ordered and written as text.
 */
import { expect, test } from 'vitest'
import { classificarCaminho } from './categorias'
import { tamanhoEmTexto } from './tamanho'
import { lerUsoDoEspaco, usoPorCategoria } from './usoDoEspaco'

// A leading slash does not matter, and an unknown folder keeps its owner but falls under "outros".
// A malformed environment id loses the owner as well.
test.each([
  ['/orgs/alfa/financeiro/faturas/f1/a.pdf', 'alfa', 'cliente', 'financeiro'],
  ['orgs/alfa/inventada/a.pdf', 'alfa', 'cliente', 'outros'],
  ['plataforma/convencoes/c/a.pdf', null, 'plataforma', 'plataforma'],
  ['orgs/alfa', null, 'desconhecido', 'outros'],
  ['orgs/Alfa!/financeiro/a.pdf', null, 'desconhecido', 'outros'],
  ['avulso.pdf', null, 'desconhecido', 'outros'],
])('%s é de %j (%s), em %s', (caminho, orgId, dono, categoria) =>
  expect(classificarCaminho(caminho)).toEqual({ orgId, dono, categoria }),
)

// "muito" is no number, so the total reads 0 and is marked unreadable. The category with neither
// number legible disappears, while "2048" is converted and -1 rises to 0.
test('o uso guardado se lê mesmo com pedaços estragados', () => {
  const lido = lerUsoDoEspaco({
    usadoBytes: 'muito',
    arquivos: 3.4,
    categorias: { financeiro: { bytes: '2048', arquivos: -1 }, extratos: { bytes: null }, outros: 'x' },
    recontadoEm: '',
    atualizadoEm: '2024-03-01T10:00:00Z',
  })
  expect(lido).toEqual({
    usadoBytes: 0,
    arquivos: 3,
    categorias: { financeiro: { bytes: 2_048, arquivos: 0 } },
    recontadoEm: null,
    atualizadoEm: '2024-03-01T10:00:00Z',
    ilegivel: true,
  })
  // A missing document is not an unreadable one: it simply counts as zero.
  expect(lerUsoDoEspaco(undefined)).toMatchObject({ usadoBytes: 0, categorias: {}, ilegivel: false })
})

// "antiga" and "outros" tie at 5 bytes, so the displayed name decides; "vazia" is left out.
test('as categorias vêm da que mais ocupa, com nome também para as que o catálogo não tem', () => {
  const uso = usoPorCategoria({
    antiga: { bytes: 5, arquivos: 1 },
    vazia: { bytes: 0, arquivos: 0 },
    outros: { bytes: 5, arquivos: 2 },
    extratos: { bytes: 90, arquivos: 1 },
  })
  expect(uso.map(({ nome, modulo }) => [nome, modulo])).toEqual([
    ['Extratos bancários', 'Financeiro'],
    ['antiga', 'Sistema'],
    ['Outros arquivos', 'Sistema'],
  ])
})

// 1,048,575 bytes is about 1,023.999 KB, which would round to "1.024 KB", so it moves up to "1
// MB".
test.each([
  [0, '0 bytes'],
  [1_048_575, '1 MB'],
  [10.44 * 1_048_576, '10,4 MB'],
  [350 * 1_024, '350 KB'],
])('%d bytes é %j', (bytes, texto) => expect(tamanhoEmTexto(bytes)).toBe(texto))
