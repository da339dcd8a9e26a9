import { mkdirSync, writeFileSync } from 'node:fs'
import { dirname } from 'node:path'
import { midiaDaAula } from '@/comunicacao/ajuda/aulas/midiaDaAula'
import { AULAS } from '@/comunicacao/ajuda/conteudo/aulas'
import { entrarComo } from './base/entradas'
import { abrirNavegador } from './base/navegador'
import { abrirServidorProprio } from './base/servidorProprio'
import { fotografarEmWebp } from './base/webp'
import { assentar } from './percursos/assentar'

// As capas das aulas, fotografadas das telas de que elas falam, na demonstração. Com ids, só as dessas aulas.

/** Onde a primeira tela da aula não diz bem do que ela trata. */
const ENDERECOS: Readonly<Record<string, string>> = {
  admitir: '/app/funcionarios?ficha=nova',
  desligar: '/app/funcionarios?ficha=pessoa-060&aba=rescisao',
  escala: '/app/agenda-escala',
  cobertura: '/app/extras-a-pagar',
}

const pedidas = process.argv.slice(2)
const servidor = await abrirServidorProprio({ agora: '2026-11-16 10:00' })
const navegador = await abrirNavegador()
try {
  const contexto = await entrarComo(navegador, servidor, 'admin', {
    viewport: { width: 1120, height: 700 },
    reducedMotion: 'reduce',
    bypassCSP: true,
  })
  const pagina = await contexto.newPage()
  // O tsx marca o nome de cada função com esta ajudante, que não existe dentro da página.
  await pagina.addInitScript('globalThis.__name ??= funcao => funcao')
  for (const aula of AULAS.filter(({ id }) => !pedidas.length || pedidas.includes(id))) {
    await pagina.goto(ENDERECOS[aula.id] ?? `/app/${aula.telas[0]}`)
    await assentar(pagina)
    const arquivo = `public${midiaDaAula(aula).capa}`
    mkdirSync(dirname(arquivo), { recursive: true })
    writeFileSync(arquivo, await fotografarEmWebp(pagina, { largura: 480, altura: 300 }))
    console.log(arquivo)
  }
} finally {
  await navegador.close()
  await servidor.fechar()
}
