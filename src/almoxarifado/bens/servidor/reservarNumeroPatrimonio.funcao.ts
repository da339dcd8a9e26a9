/*
 * Reserves a run of 1 to 500 asset numbers for someone allowed to register assets, and returns
 * them formatted.
 */
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import type { Ativo } from '../../tipos'
import { numeroDoBem, sequenciaDoNumero } from '../numeroDoBem'
import { cadastraBens } from '../quemGravaBens'

const MAXIMO_POR_VEZ = 500

const daSequencia = ({ patrimonio }: Ativo): number => sequenciaDoNumero(patrimonio)

export default funcao({
  entrada: z.object({ quantos: z.int().min(1).max(MAXIMO_POR_VEZ) }),
  quem: cadastraBens,
  async executar({ quantos }, { banco, ator }) {
    const raiz = `orgs/${ator.orgId}`
    const usados = await banco.naMemoria(`${raiz}/ativos`, daSequencia)
    // The highest sequence in use plus one: 41 gives 42, and no assets gives 1.
    const depoisDoUltimo = [...usados.values()].reduce((maior, n) => Math.max(maior, n), 0) + 1
    const numeros = await banco.transacao(async t => {
      const reservados: string[] = []
      // Numbers are drawn one after another, each awaited before the next, within one transaction.
      for (let i = 0; i < quantos; i++)
        reservados.push(numeroDoBem(await t.proximoNumero(`${raiz}/almox_numeros/PAT`, depoisDoUltimo)))
      return reservados
    })
    return { numeros }
  },
})
