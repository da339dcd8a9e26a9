import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { prepararPrimeiraVez } from '@nuvem/servidor/primeiraVez'
import { abrirServidor } from '@nuvem/servidor/servidor'
import type { Funcionario } from '@/cadastro/tipos'
import type { Lotacao } from '@/escalas/tipos'
import { AMBIENTE_DE_DEMONSTRACAO } from '@/plataforma/servidor/demonstracao/entradas'
import type { ServidorAberto } from '../base/entradas'

/** A empresa de demonstração crescida até o tamanho pedido. */
export async function abrirComMuitaGente(
  pagina: string,
  pessoas: number,
): Promise<ServidorAberto & { fechar: () => Promise<void> }> {
  const dados = mkdtempSync(join(tmpdir(), 'medidas-'))
  const servidor = await abrirServidor({ porta: 0, dados, pagina, registro: 'calado' })
  await prepararPrimeiraVez(servidor, () => {})
  const raiz = `orgs/${AMBIENTE_DE_DEMONSTRACAO}`
  const fichas = await servidor.banco.buscar<Funcionario>(`${raiz}/funcionarios`)
  const lotacoes = await servidor.banco.buscar<Lotacao>(`${raiz}/escalas`)
  for (let feitas = fichas.length; feitas < pessoas; feitas += fichas.length) {
    const lote = servidor.banco.lote()
    const copiadas = fichas.slice(0, pessoas - feitas)
    for (const [i, { id, ...ficha }] of copiadas.entries())
      lote.gravar(`${raiz}/funcionarios/${id}-${feitas}`, { ...ficha, matricula: String(10_000 + feitas + i), cpf: '' })
    const ids = new Set(copiadas.map(({ id }) => id))
    for (const { id, funcionarioId, ...lotacao } of lotacoes)
      if (ids.has(funcionarioId))
        lote.gravar(`${raiz}/escalas/${id}-${feitas}`, { ...lotacao, funcionarioId: `${funcionarioId}-${feitas}` })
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
