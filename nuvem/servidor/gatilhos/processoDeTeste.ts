import { gatilho } from '../funcoes/funcao'
import type { Salas } from '../salas'
import { abrirServidorCom } from '../servidor'
import { vezDosGatilhos } from './disparos'

// Um servidor que grava duas vezes, fica preso no primeiro disparo e espera que o teste o mate.
const [dados, databaseUrl] = process.argv.slice(2) as [string, string?]
const anotar = gatilho({ colecao: 'notas', executar: () => new Promise(() => {}) })
const modulos = {
  funcoes: {},
  rotas: {},
  rotinas: {},
  trabalhos: {},
  gatilhos: { 'anotar.gatilho.ts': async () => ({ default: anotar }) },
}
const salas = { acesso: {}, arquivos: {}, modulos } as unknown as Salas
const { banco } = await abrirServidorCom(salas, { porta: 0, dados, ...(databaseUrl && { databaseUrl }) })
await banco.gravar('orgs/alfa', {})
for (const n of [1, 2]) await banco.gravar('orgs/alfa/notas/a', { n })
while (!(await banco.ler(vezDosGatilhos('alfa')))) await new Promise(seguir => setTimeout(seguir, 10))
console.log('preso')
