// O servidor construído, num processo que obedece a quem o abriu: o sistema não tem porta dos fundos para os testes.
import { pathToFileURL } from 'node:url'
import { deslocarRelogio } from './relogio.mjs'

const [principal, deslocamento] = process.argv.splice(2, 2)
if (Number(deslocamento)) deslocarRelogio(Number(deslocamento))

process.on('disconnect', () => process.exit(1))
const { servidor } = await import(pathToFileURL(principal).href)

const alvos = {
  casa: servidor,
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
process.send({ endereco: servidor.endereco })
