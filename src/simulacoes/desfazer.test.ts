import { beforeAll, expect, test } from 'vitest'
import { abrirCasa } from '@/acontecimentos/paraTestes'
import { atosDe } from './desfazer/atos'
import { AJUSTES, type Ato, abrirGemeos, COMECA } from './desfazer/gemeos'
import { diferencas, lerTudo } from './desfazer/leituras'

/* O que se fez e se desfez: em dezembro, todas as salas dizem o mesmo de quem o viveu e de um gêmeo a quem nada aconteceu. */

/** O que fica, e tem de ficar. */
const FICA: readonly [oQue: RegExp, deQuem: RegExp][] = [
  // Os turnos publicados não voltam sozinhos: quem desfaz ouve que tem de publicar de novo.
  [/^agenda .*nao-publicado/, /posto|folga|INSS/],
  // O que se cancelou fica na lista, marcado, e nenhum total o conta.
  [/^(faturas|contas a pagar): .*Cancelada/, /./],
  // Reaberto, a folha não o desconta enquanto não se fechar de novo, e diz de quem.
  [/^(folha de|a conferir na folha: adiantamento)/, /^pagar o adiantamento$/],
  // Quem reativa uma noite diz que ela se faz.
  [/^noites: .*Confirmado/, /^cancelar uma noite$/],
]

const mundo = await abrirGemeos(await abrirCasa(COMECA, 'Admin', AJUSTES))
const atos: Readonly<Record<string, Ato>> = Object.assign({}, ...Object.values(atosDe(mundo)))
/** O que mudou com cada um, e o que ficou depois de se desfazer. */
const [mudou, ficou] = [new Map<string, string[]>(), new Map<string, string[]>()]

beforeAll(async () => {
  const nomes = Object.keys(atos)
  const comAntes = nomes.filter(nome => atos[nome]!.antes)
  const [nada, ...gemeos] = await mundo.nascer(1 + nomes.length + comAntes.length)
  const vidas = nomes.map((nome, i) => {
    const testemunha = comAntes.includes(nome) ? gemeos[nomes.length + comAntes.indexOf(nome)]! : nada!
    return { nome, ato: atos[nome]!, gemeo: gemeos[i]!, testemunha }
  })
  async function comparar(achados: typeof ficou) {
    const ditos = await lerTudo(mundo, [nada!, ...gemeos])
    for (const { nome, gemeo, testemunha } of vidas)
      achados.set(nome, diferencas(ditos.get(testemunha.marca)!, ditos.get(gemeo.marca)!))
  }

  const porDesfazer: (() => Promise<unknown>)[] = []
  for (const { ato, gemeo, testemunha } of vidas) {
    for (const um of ato.antes ? [gemeo, testemunha] : []) await ato.antes!(um)
    await mundo.esperar()
    porDesfazer.push(await ato.fazer(gemeo).catch(erro => () => Promise.reject(erro)))
    await mundo.esperar()
  }
  await comparar(mudou)
  const recusas = new Map<string, string>()
  for (const [i, desfazer] of porDesfazer.entries()) {
    await desfazer().catch(erro => recusas.set(nomes[i]!, String(erro)))
    await mundo.esperar()
  }
  await mundo.chegarADezembro()
  await comparar(ficou)
  for (const [nome, recusa] of recusas) ficou.get(nome)!.unshift(recusa)
}, 600_000)

test.each(Object.keys(atos))('%s: as salas veem-no; desfeito, é como se nunca tivesse sido', nome => {
  const podeFicar = (dito: string) => FICA.some(([oQue, deQuem]) => oQue.test(dito) && deQuem.test(nome))
  expect(mudou.get(nome)).not.toEqual([])
  expect(ficou.get(nome)!.filter(dito => !podeFicar(dito))).toEqual([])
})
