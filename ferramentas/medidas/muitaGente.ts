import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { AMBIENTE_DE_DEMONSTRACAO } from '../../nuvem/funcoes/plataforma/demonstracao/entradas'
import { prepararPrimeiraVez } from '../../nuvem/servidor/primeiraVez'
import { abrirServidor } from '../../nuvem/servidor/servidor'
import type { Funcionario } from '../../src/cadastro/tipos'
import type { ServidorAberto } from '../base/demonstracao'

/** A empresa de demonstração crescida até o tamanho pedido. */
export async function abrirComMuitaGente(pagina: string, pessoas: number): Promise<ServidorAberto> {
  const dados = mkdtempSync(join(tmpdir(), 'medidas-'))
  const servidor = await abrirServidor({ porta: 0, dados, pagina, registro: 'calado' })
  await prepararPrimeiraVez(servidor, () => {})
  const colecao = `orgs/${AMBIENTE_DE_DEMONSTRACAO}/funcionarios`
  const fichas = await servidor.banco.buscar<Funcionario>(colecao)
  for (let feitas = fichas.length; feitas < pessoas; feitas += fichas.length) {
    const lote = servidor.banco.lote()
    for (const [i, { id, ...ficha }] of fichas.slice(0, pessoas - feitas).entries())
      lote.gravar(`${colecao}/${id}-${feitas}`, { ...ficha, matricula: String(10_000 + feitas + i), cpf: '' })
    await servidor.banco.escrever(lote)
  }
  return {
    endereco: servidor.endereco,
    dados,
    fechar: async () => {
      await servidor.fechar()
      rmSync(dados, { recursive: true, force: true })
    },
  }
}
