import { nuvemComo } from '@ferramentas/base/nuvemComo'
import { comparar, type Medir } from '@ferramentas/medidas/medida'
import { noServidor } from '@nuvem/cliente/funcoes'
import { Lote } from '@nuvem/servidor/banco'
import { criarConta } from '@/contador/paraTestes'
import { somarMeses } from '@/data/calendario/dias'
import { limitesDoPeriodo } from '@/data/calendario/fuso'
import { abrirServidor } from '@/servidor'

const POR_MES = 3_000
const MARCADOS = 50
const PRIMEIRO_DIA = '2026-11-01'
const POR_COMMIT = 1_000

/** Um mês de trilha por vez, do último para trás; poucas entradas são da equipe da plataforma. */
function* trilhaDe(orgId: string, meses: number): Generator<Lote> {
  for (let mes = 0; mes < meses; mes++) {
    const dia = somarMeses(PRIMEIRO_DIA, -mes)
    for (let i = 0; i < POR_MES; i += POR_COMMIT) {
      const lote = new Lote()
      for (let n = i; n < i + POR_COMMIT; n++)
        lote.criar(`orgs/${orgId}/logs/${mes}-${n}`, {
          quando: `${dia}T12:${String(n % 60).padStart(2, '0')}:00.000Z`,
          quemUid: 'alguem',
          resumo: `Alterou colaborador ${n}`,
          ...(n < MARCADOS && { modoSuporte: true }),
        })
      yield lote
    }
  }
}

export const medir: Medir = async () => {
  const servidor = await abrirServidor({ porta: 0, memoria: true, registro: 'calado' })
  try {
    for (const [orgId, meses] of [
      ['recente', 1],
      ['antigo', 24],
    ] as const) {
      await servidor.banco.gravar(`orgs/${orgId}`, { nome: orgId })
      for (const lote of trilhaDe(orgId, meses)) await servidor.banco.semGatilhos().escrever(lote)
    }
    const conta = await criarConta(servidor, 'medidas@plataforma.example', { equipe: true })
    const nuvem = await nuvemComo({ endereco: servidor.endereco, dados: '' }, conta)
    const acessosDoSuporte = noServidor<typeof import('./servidor/acessosDoSuporte.funcao')>('acessosDoSuporte', {
      nuvem,
    })
    const periodo = limitesDoPeriodo({ de: PRIMEIRO_DIA, ate: '2026-11-30' })
    const relatorioDe = (orgId: string) => async () => {
      const { registros } = await acessosDoSuporte({ ambientes: [orgId], ...periodo })
      if (registros.length !== MARCADOS) throw new Error(`O relatório trouxe ${registros.length} registros.`)
    }
    const valor = await comparar(60, relatorioDe('antigo'), relatorioDe('recente'))
    await nuvem.fechar()
    return {
      nome: 'os acessos do suporte num mês, com dois anos de histórico ÷ com um mês dele',
      valor,
      limite: 1.5,
    }
  } finally {
    await servidor.fechar()
  }
}
