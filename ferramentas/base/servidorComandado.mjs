// O servidor construído, num processo que obedece a quem o abriu: o sistema não tem porta dos fundos para os testes.
import { pathToFileURL } from 'node:url'

const [principal, deslocamentoInicial] = process.argv.splice(2, 2)
let deslocamento = Number(deslocamentoInicial)

const agoraDeVerdade = Date.now
Date.now = () => agoraDeVerdade() + deslocamento
globalThis.Date = new Proxy(Date, {
  construct: (Data, partes, classe) => Reflect.construct(Data, partes.length ? partes : [Date.now()], classe),
})

process.on('disconnect', () => process.exit(1))
const { servidor } = await import(pathToFileURL(principal).href)

const alvos = {
  casa: servidor,
  semear: escritas => servidor.banco.semGatilhos().escrever({ escritas }),
  deslocarRelogio(ms) {
    deslocamento = ms
  },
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
