// O servidor construído, num processo que obedece a quem o abriu: o sistema não tem porta dos fundos para os testes.
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { deslocarRelogio } from './relogio.mjs'

const [pasta] = process.argv.splice(2, 1)
const construido = nome => pathToFileURL(join(pasta, nome))
// Antes das bibliotecas: algumas guardam o relógio que acham ao carregar.
deslocarRelogio(0)
process.on('disconnect', () => process.exit(1))
process.on('unhandledRejection', erro => console.error('promessa recusada sem dono', erro))
const programa = import(construido('abrir.js').href)

let servidor
const alvos = {
  get meios() {
    return servidor
  },
  async abrir(deslocamento, variaveis) {
    deslocarRelogio(deslocamento)
    const { abrir } = await programa
    servidor = await abrir({ ...process.env, ...variaveis }, construido('linhaDeTrabalho.js'))
    return servidor.endereco
  },
  fechar: () => servidor.fechar(),
  semear: escritas => servidor.banco.semGatilhos().escrever({ escritas }),
  deslocarRelogio,
}

process.on('message', async ({ id, caminho, argumentos }) => {
  try {
    const dono = caminho.slice(0, -1).reduce((objeto, nome) => objeto[nome], alvos)
    process.send({ id, valor: await dono[caminho.at(-1)](...argumentos) })
  } catch (erro) {
    process.send({ id, erro: `${caminho.join('.')}: ${erro.message}` })
  }
})
