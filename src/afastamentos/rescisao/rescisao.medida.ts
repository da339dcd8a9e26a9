/*
 * Measures whether settling accounts with one person gets slower as the company grows. Two
 * in-memory servers are filled with the same kind of data, one for 5,000 people and one for 50,
 * and the same settlement, from reading to calculation, is timed on both. The result is the ratio
 * between them, held to a limit of 1.5.
 */
import { DIA_DAS_MEDIDAS, empresaGrande } from '@ferramentas/medidas/empresaGrande'
import { comparar, type Medir } from '@ferramentas/medidas/medida'
import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import { Lote } from '@nuvem/servidor/banco'
import { fonteDaBase } from '@/data/base/fonte'
import { abrirServidor } from '@/servidor'
import { apurarAcerto, entradaDoAcerto } from './apurarAcerto'
import { calcularRescisao } from './calcularRescisao'
import { garantiasDeQuemSai } from './garantiasDeQuemSai'
import { buscasDoAcerto } from './registrosDoAcerto'
import { lerAcerto } from './servidor/lerAcerto'

const AMBIENTE = 'medida'
const PESSOA = 'pessoa-043'
const MES = DIA_DAS_MEDIDAS.slice(0, 7)
const SAIDA = { desligamento: DIA_DAS_MEDIDAS, hoje: DIA_DAS_MEDIDAS, motivo: 'sem-justa-causa' } as const
const DOCUMENTOS_POR_COMMIT = 500

type Documento = { id: string; funcionarioId?: string; data?: string }

async function empresaCom(pessoas: number) {
  const acervo = await empresaGrande(pessoas)
  const servidor = await abrirServidor({ porta: 0, memoria: true, registro: 'calado' })
  // A demonstração tem mais de 50 pessoas: as que sobram ficam de fora, com o que é delas.
  const ficam = new Set([
    PESSOA,
    ...acervo('funcionarios')
      .slice(0, pessoas - 1)
      .map(({ id }) => id),
  ])
  // A document without an owner takes `PESSOA` by default and, as that person is in the set, it
  // enters at either company size.
  function entra(colecao: string, { id, funcionarioId = PESSOA, data = '' }: Documento): boolean {
    // Um dia de batidas já dá a cada um dos outros o seu documento do mês; gravar todas levaria minutos.
    if (colecao === 'pontos' && funcionarioId !== PESSOA && !data.startsWith(`${MES}-25`)) return false
    // In `funcionarios` the owner is the document's own id; elsewhere it is `funcionarioId`.
    return ficam.has(colecao === 'funcionarios' ? id : funcionarioId)
  }
  // Just the collection names are wanted here, and they do not depend on the allocations, hence
  // the empty list.
  const lidas = buscasDoAcerto(PESSOA, MES, []).map(({ colecao }) => colecao)
  // Several queries share a collection; the set keeps it from being written twice.
  for (const colecao of new Set([...lidas, 'pontos', 'ocorrencias', 'frequencia_ajustes'])) {
    const documentos = acervo<Documento>(colecao).filter(documento => entra(colecao, documento))
    // 1,200 documents go in three batches: 500, 500 and 200.
    for (let i = 0; i < documentos.length; i += DOCUMENTOS_POR_COMMIT) {
      const lote = new Lote()
      for (const { id, ...dados } of documentos.slice(i, i + DOCUMENTOS_POR_COMMIT))
        lote.mesclar(`${caminhoDaColecao(AMBIENTE, colecao)}/${id}`, dados)
      await servidor.banco.semGatilhos().escrever(lote)
    }
  }
  // Reads again on each call, so the time includes the database and not just the arithmetic.
  async function acertar() {
    const leitura = await lerAcerto(servidor.banco, `orgs/${AMBIENTE}`, PESSOA, SAIDA.desligamento)
    const { registros } = leitura
    const saida = { ...SAIDA, func: registros.funcionarios[0]! }
    const acerto = apurarAcerto(leitura, saida, fonteDaBase())
    return [
      calcularRescisao(entradaDoAcerto(acerto, saida).entrada, fonteDaBase()),
      garantiasDeQuemSai(registros, saida),
    ]
  }
  return { acertar, fechar: () => servidor.fechar() }
}

export const medir: Medir = async () => {
  const grande = await empresaCom(5_000)
  const pequena = await empresaCom(50)
  const valor = await comparar(41, grande.acertar, pequena.acertar)
  // The servers must stay open until the comparison ends, since both functions read from them.
  await Promise.all([grande.fechar(), pequena.fechar()])
  return { nome: 'um acerto de contas, do armazém ao termo: entre 5.000 pessoas ÷ entre 50', valor, limite: 1.5 }
}
