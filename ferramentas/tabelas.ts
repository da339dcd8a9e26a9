import { resolve } from 'node:path'
import { ajustesDoProcesso } from '@nuvem/servidor/ajustes'
import { carregarTabelas } from '@/data/servidor/tabelas/carregarTabelas'

const [pasta] = process.argv.slice(2)

try {
  if (!pasta) throw new Error('Diga a pasta dos arquivos: npm run tabelas -- <pasta>. docs/operar.md diz quais são.')
  // O npm muda para a pasta do projeto; o caminho foi escrito a partir de onde a pessoa estava.
  const { cbo, cid10, psc } = await carregarTabelas(
    resolve(process.env.INIT_CWD ?? '', pasta),
    ajustesDoProcesso(process.env).dados!,
  )
  console.log(
    `CBO: ${cbo ? `${cbo.ocupacoes.length} ocupações e ${cbo.sinonimos.length} sinônimos` : 'fica como estava'}.`,
  )
  console.log(`CID-10: ${cid10 ? `${cid10.codigos.length} códigos` : 'fica como estava'}.`)
  console.log(`Certificado em nuvem: ${psc ? `${psc.provedores.length} provedores` : 'fica como estava'}.`)
} catch (erro) {
  console.error(erro instanceof Error ? erro.message : erro)
  process.exitCode = 1
}
