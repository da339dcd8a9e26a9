/*
 * Measures how much longer one environment waits for a sealed document while another has 500 of
 * its own being sealed. It starts a server on a temporary folder, with the worker program built
 * separately, and stores the same sample PDF for both environments. The neighbour is timed alone
 * first and then beside the batch, and the result is the second median divided by the first, with
 * a limit of 2.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join, resolve } from 'node:path'
import { setTimeout as pausa } from 'node:timers/promises'
import { pathToFileURL } from 'node:url'
import { construirAParte } from '@ferramentas/base/construir'
import { cronometrar, type Medir, mediana } from '@ferramentas/medidas/medida'
import type { Servidor } from '@nuvem/servidor/servidor'
import { pdfDeExemplo } from '@/data/demonstracao/pdf'
import { abrirServidor } from '@/servidor'
import { comDerivados } from '../servidor/naMesa'
import type { Envelope, Signatario } from '../tipos'

const DOCUMENTOS = 500
/**
 * Sealings behind each median, run one after another.
 */
const VOLTAS = 25
const EM = '2026-12-01T12:00:00.000Z'
const LINHAS = Array.from({ length: 40 }, (_, i) => `Dia ${i + 1}: 08:00 12:00 13:00 17:00`)

/**
 * Each environment has one stored file, and all its envelopes point to it.
 */
const arquivoDe = (ambiente: string) => `orgs/${ambiente}/assinaturas/envelopes/modelo/d1.pdf`

/** Um documento a que todos já responderam: gravá-lo põe a selagem a andar. */
function respondido(ambiente: string): Omit<Envelope, 'id'> {
  const pessoa = { id: 'p1', nome: 'Ana Lima', papel: 'assinar', resposta: 'concordo', respondeuEm: EM } as Signatario
  const documento = {
    id: 'd1',
    nome: 'espelho.pdf',
    caminho: arquivoDe(ambiente),
    paginas: 1,
    bytes: 1,
    hashOriginal: '',
  }
  // The empty id only satisfies comDerivados; it is dropped here because the path given when
  // writing names the envelope.
  const { id: _, ...dados } = comDerivados(
    { id: '', modo: 'espelho', situacao: 'em_curso', signatarios: [pessoa], documentos: [documento] },
    EM,
  )
  return { ...dados, selagemPedidaEm: EM }
}

async function selarUm({ banco }: Servidor, ambiente: string, id: string): Promise<void> {
  const caminho = `orgs/${ambiente}/assinaturas/${id}`
  await banco.gravar(caminho, respondido(ambiente))
  // Asks again every 2 ms, so each measured time can include about that much extra waiting.
  while ((await banco.ler<Envelope>(caminho))?.situacao !== 'concluido') await pausa(2)
}

/** Um ambiente que fecha o mês de espelhos não faz os outros esperarem pelos documentos deles. */
export const medir: Medir = async () => {
  const dados = mkdtempSync(join(tmpdir(), 'medidas-'))
  const programa = join(resolve(await construirAParte()), 'servidor', 'linhaDeTrabalho.js')
  const servidor = await abrirServidor({
    porta: 0,
    dados,
    registro: 'calado',
    programaDasLinhas: pathToFileURL(programa),
  })
  const { banco, arquivos } = servidor
  try {
    for (const ambiente of ['grande', 'vizinho'])
      await arquivos.guardar({ caminho: arquivoDe(ambiente), bytes: new Uint8Array(pdfDeExemplo(LINHAS)) })
    // The word given goes into the ids, as in "sozinho-0" and "acompanhado-0", so every round
    // writes a new envelope instead of one already sealed.
    const esperar = async (quando: string) => {
      const tempos: number[] = []
      for (let i = 0; i < VOLTAS; i++)
        tempos.push(await cronometrar(() => selarUm(servidor, 'vizinho', `${quando}-${i}`)))
      return mediana(tempos)
    }
    // The result is thrown away: the first rounds carry start-up costs that would inflate the time
    // alone and make the ratio look better than it is.
    await esperar('aquecer')
    const sozinho = await esperar('sozinho')

    const lote = banco.lote()
    // Written as one batch after the time alone is taken, so the load cannot touch that figure.
    for (let n = 0; n < DOCUMENTOS; n++) lote.criar(`orgs/grande/assinaturas/e${n}`, respondido('grande'))
    await banco.escrever(lote)
    const acompanhado = await esperar('acompanhado')
    // Counted after the timed rounds: if nothing is still being sealed, part of them may have run
    // without any load and the ratio would mean nothing.
    const faltam = await banco.contar('orgs/grande/assinaturas', { filtros: [['situacao', '==', 'selando']] })
    if (!faltam) throw new Error('Os documentos acabaram antes da medida: ela não mediu nada.')
    return {
      nome: `a espera por um documento final enquanto outro ambiente sela ${DOCUMENTOS} ÷ a de sempre`,
      valor: acompanhado / sozinho,
      limite: 2,
    }
  } finally {
    // The server works on this folder, so it closes before the folder is removed, also when the
    // measure fails.
    await servidor.fechar()
    rmSync(dados, { recursive: true, force: true })
  }
}
