/*
 * Measures how much slower it is to read a month's data flow at its end than at its start. A
 * temporary server is filled with 200 clients, a full October and three days of November, and both
 * months are then read through a signed-in team account. Each seeding also consolidates its month,
 * so both reads find a monthly sum plus two days still in parts.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { nuvemComo } from '@ferramentas/base/nuvemComo'
import { comparar, type Medir } from '@ferramentas/medidas/medida'
import { usarNuvem } from '@nuvem/cliente/nuvem'
import { criarConta } from '@/contador/paraTestes'
import { type Dia, diasDoMes } from '@/data/calendario/dias'
import { abrirServidor } from '@/servidor'
import { lerFluxoDoMes } from './lerFluxoDoMes'
import { consolidarMes } from './servidor/consolidarMes'
import { usoDoDia } from './servidor/usoDeExemplo'

const CLIENTES = Array.from({ length: 200 }, (_, i) => `cliente-${i}`)
/** As pessoas de um cliente se espalham por estes documentos de cada dia. */
const PARTES = 4

/** Cada cliente usou o sistema nestes dias, e a soma da noite já passou pela antevéspera do último. */
async function semear(banco: Awaited<ReturnType<typeof abrirServidor>>['banco'], dias: readonly Dia[]): Promise<void> {
  for (const dia of dias) {
    const lote = banco.lote()
    for (const orgId of CLIENTES)
      for (let parte = 0; parte < PARTES; parte++)
        lote.gravar(`uso_dados/${orgId}_${dia}_${parte}`, usoDoDia(orgId, dia))
    await banco.escrever(lote)
  }
  // The list needs at least three days. October is summed up to the 29th and November up to the
  // 1st, which leaves 2 × 200 × 4 = 1,600 documents outside the sum in either month.
  await consolidarMes(banco, dias.at(-3)!)
}

export const medir: Medir = async () => {
  const dados = mkdtempSync(join(tmpdir(), 'medidas-'))
  const servidor = await abrirServidor({ porta: 0, dados, registro: 'calado' })
  try {
    const banco = servidor.banco.semGatilhos()
    for (const orgId of CLIENTES) await banco.gravar(`orgs/${orgId}`, { nome: orgId })
    await semear(banco, diasDoMes('2026-10'))
    await semear(banco, diasDoMes('2026-11').slice(0, 3))
    const conta = await criarConta(servidor, 'equipe@plataforma.example', { equipe: true })
    const nuvem = await nuvemComo({ endereco: servidor.endereco, dados }, conta)
    // `lerFluxoDoMes` receives only the month, so the connection it reads through has to be chosen
    // first.
    usarNuvem(nuvem)
    const valor = await comparar(
      7,
      () => lerFluxoDoMes('2026-10'),
      () => lerFluxoDoMes('2026-11'),
    )
    await nuvem.fechar()
    return { nome: 'o fluxo de dados de 200 clientes no dia 31 ÷ no dia 3', valor, limite: 2 }
  } finally {
    // The server works inside `dados`, so it closes before the folder is deleted, even when the
    // measurement fails.
    await servidor.fechar()
    rmSync(dados, { recursive: true, force: true })
  }
}
