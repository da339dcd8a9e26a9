/*
 * Fills an environment with punches and compares two passes over them: preparing their
 * inheritances again from nothing, and simply reading them page by page. There are 60,000 punches:
 * 500 people, 60 days, two a day. The ratio says how many readings the preparation costs, whatever
 * the speed of the machine.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { comparar, type Medir } from '@ferramentas/medidas/medida'
import { derivadosDe } from '@nuvem/servidor/armazem/derivados'
import { preencherHerancas } from '@nuvem/servidor/armazem/herancas'
import { abrirServidor, salas } from '@/servidor'
import { criarAmbiente } from '@/sessao/servidor/ambientes'

const RAIZ = 'orgs/antigo'
const PESSOAS = 500
const DIAS = 60

/** O que uma versão nova custa a quem tem anos de batidas, quando nenhuma muda com ela. */
export const medir: Medir = async () => {
  const dados = mkdtempSync(join(tmpdir(), 'medidas-'))
  const servidor = await abrirServidor({ porta: 0, dados, registro: 'calado' })
  try {
    const admin = { nome: 'Administrador', email: 'admin@antigo.example', senha: 'senha das medidas' }
    await criarAmbiente(servidor, { id: 'antigo', nome: 'Medidas' }, admin)
    // The same handle serves the seeding and both sides of the comparison.
    const banco = servidor.banco.semGatilhos()
    const pessoas = Array.from({ length: PESSOAS }, (_, i) => `pessoa-${i}`)
    const fichas = banco.lote()
    for (const id of pessoas) fichas.gravar(`${RAIZ}/funcionarios/${id}`, { nome: id, empresaId: 'empresa-1' })
    await banco.escrever(fichas)
    for (let dia = 0; dia < DIAS; dia++) {
      // Month 8 is September, since they count from zero, and days past its end run into October:
      // `dia` 30 gives 2026-10-01, and 59 gives 2026-10-30.
      const data = new Date(Date.UTC(2026, 8, 1 + dia)).toISOString().slice(0, 10)
      // One batch for each day: 1,000 punches.
      const lote = banco.lote()
      for (const funcionarioId of pessoas)
        for (const hora of ['07:00', '19:00'])
          lote.gravar(`${RAIZ}/pontos/${funcionarioId}-${data}-${hora.slice(0, 2)}`, {
            funcionarioId,
            funcionarioNome: funcionarioId,
            data: `${data}T${hora}:00-03:00`,
            tipo: hora === '07:00' ? 'entrada' : 'saida',
            hash: 'x'.repeat(64),
          })
      await banco.escrever(lote)
    }
    const herancas = derivadosDe(salas.acesso).herancas.filter(({ para }) => para === 'pontos')
    const adaptar = async () => {
      // Deleted at every turn, so that each one starts from the same point and not from what the
      // previous turn left.
      await banco.apagar('herancas/pontos')
      await preencherHerancas(banco, herancas)
    }
    const ler = async () => {
      // The empty body is intended: walking through the pages is the work being timed.
      for await (const _ of banco.paginas(`${RAIZ}/pontos`));
    }
    const valor = await comparar(7, adaptar, ler)
    return { nome: 'uma versão nova em que nenhuma batida muda ÷ ler as batidas', valor, limite: 3 }
  } finally {
    await servidor.fechar()
    rmSync(dados, { recursive: true, force: true })
  }
}
