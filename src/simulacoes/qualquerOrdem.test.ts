import { atosDe } from './desfazer/atos'
import { AJUSTES, type Ato, abrirGemeos, COMECA, type Gemeo } from './desfazer/gemeos'
import { diferencas, lerTudo } from './desfazer/leituras'
import { foiDito } from './escritorios/tarefas'
import { simular } from './paraTestes'

/*
 * Duas coisas que se fazem na mesma manhã, contadas pelas duas ordens. No fim as salas dizem o mesmo, ou numa delas alguém ouviu que já
 * não podia.
 */

/** As que mexem no mesmo. O que se paga fica de fora: paga-se o que então se devia. */
const JUNTAS = [
  ['pessoas', 'pessoas'],
  ['pessoas', 'escala'],
  ['escala', 'escala'],
  ['pessoas', 'contratos'],
  ['faturas', 'faturas'],
  ['faturas', 'contratos'],
  ['contratos', 'contratos'],
  ['contas', 'contas'],
  ['contas', 'faturas'],
  ['material', 'material'],
] as const

/** O que sai leva o custo das compras que já se tinham feito. */
const DEPENDE_DA_ORDEM = /^custo médio/
/** O que se fez antes já não conta com o que veio depois, e as salas mandam refazê-lo. */
const MANDA_REFAZER = /Refaça o termo|o contrato mudou depois de a medição se montar/

simular({
  nome: 'Duas coisas por qualquer ordem',
  comeca: COMECA,
  ajustes: AJUSTES,
  async viver({ casa, sorte, balanco, inteira }) {
    const mundo = await abrirGemeos(casa)
    const atos = atosDe(mundo)
    const umDe = (sala: keyof typeof atos) => sorte.um(Object.entries<Ato>(atos[sala]))

    const pares = new Map<string, [Ato, Ato]>()
    for (let vez = 0; pares.size < (inteira ? 120 : 30); vez++) {
      const [umaSala, outraSala] = JUNTAS[vez % JUNTAS.length]!
      const [[nome, ato], [outro, outroAto]] = [umDe(umaSala), umDe(outraSala)]
      if (nome !== outro && !pares.has(`${outro} + ${nome}`)) pares.set(`${nome} + ${outro}`, [ato, outroAto])
    }

    /** Responde o que se recusou, e porquê. */
    async function viver(gemeo: Gemeo, par: readonly Ato[]): Promise<Map<Ato, string>> {
      for (const { antes } of par) await antes?.(gemeo)
      await mundo.esperar()
      const recusas = new Map<Ato, string>()
      for (const ato of par) {
        await ato.fazer(gemeo).catch(erro => {
          if (!foiDito(erro)) throw erro
          recusas.set(ato, erro.message)
        })
        await mundo.esperar()
      }
      return recusas
    }

    const gemeos = await mundo.nascer(2 * pares.size)
    const vidas: { nome: string; gemeos: [Gemeo, Gemeo]; recusas: string[] }[] = []
    for (const [nome, [um, outro]] of pares) {
      const [a, b] = gemeos.splice(0, 2) as [Gemeo, Gemeo]
      const recusas = [await viver(a, [um, outro]), await viver(b, [outro, um])]
      vidas.push({ nome, gemeos: [a, b], recusas: recusas.flatMap(ditas => [...ditas.values()]) })
    }
    await mundo.chegarADezembro()
    const ditos = await lerTudo(
      mundo,
      vidas.flatMap(vida => vida.gemeos),
    )
    for (const { nome, gemeos, recusas } of vidas) {
      const [a, b] = gemeos.map(({ marca }) => ditos.get(marca)!)
      const mudou = diferencas(a!, b!).filter(dito => !DEPENDE_DA_ORDEM.test(dito))
      const foiAvisado = recusas.length || mudou.some(dito => MANDA_REFAZER.test(dito))
      const resposta = !mudou.length ? 'certas' : foiAvisado ? 'abertas' : 'erradas'
      balanco.anotar('pares', resposta, `${nome}: ${[...recusas, ...mudou].join('; ')}`)
    }
  },
})
