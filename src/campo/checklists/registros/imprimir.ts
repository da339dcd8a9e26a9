/*
 * Builds the printed checklist and the printed period report, each from a reader function supplied
 * by the screen. Both go through comJanela, which opens the window first, then waits for data and
 * photos, and answers null or a message.
 */
import type { Periodo } from '@/data/calendario/dias'
import { enderecoDaFoto, fotoParaOPapel } from '@/data/fotos/enderecos'
import { abrirPapel, papelNaPropriaTela } from '@/data/papel/abrir'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import type { AcaoDoChecklist, IndicadoresDasAcoes } from '../acoes'
import type { ExecucaoLida } from '../checklistMotor'
import { papelDoChecklist } from '../relatorio/checklistDocumento'
import { fotosDoPeriodo, papelDoPeriodo } from '../relatorio/relatorioDoPeriodo'

type LerFoto = (caminho: string) => Promise<string | null>

/**
 * Repeated paths are read once: ['a', 'b', 'a'] causes two reads, run in parallel. Full https
 * addresses pass through unread. A null marks a photo without an image, but a rejected read
 * rejects the whole batch.
 */
export async function lerFotos(caminhos: readonly string[], ler: LerFoto): Promise<Record<string, string | null>> {
  const distintos = [...new Set(caminhos)]
  const lidas = await Promise.all(
    distintos.map(async caminho => [caminho, caminho.startsWith('https://') ? caminho : await ler(caminho)] as const),
  )
  return Object.fromEntries(lidas)
}

/** A janela abre já no clique; responde o que dizer à pessoa quando o papel não saiu. */
export async function comJanela(oQue: string, montar: () => Promise<string>): Promise<string | null> {
  // Browsers tend to block windows opened after a wait, so this comes before any await.
  const janela = papelNaPropriaTela() ? null : window.open('', '_blank')
  try {
    // The await inside the try is what lets a failed build reach the catch.
    return abrirPapel(await montar(), oQue, janela)
  } catch (erro) {
    // Otherwise a blank window would be left behind.
    janela?.close()
    return (erro as Error).message || `Não consegui montar ${oQue}.`
  }
}

interface DoChecklist {
  execucao: ExecucaoLida
  acoes: readonly AcaoDoChecklist[]
  marca: MarcaDoPapel
}

export const imprimirChecklist = (ler: () => Promise<DoChecklist>): Promise<string | null> =>
  comJanela('o relatório do checklist', async () => {
    const { execucao, acoes, marca } = await ler()
    // Photos taken after the correction are printed too, so they are read together with those of
    // the items.
    const depois = acoes.flatMap(({ resolucao }) => resolucao?.fotos ?? [])
    const fotos = await lerFotos([...execucao.itens.flatMap(item => item.fotos), ...depois], fotoParaOPapel)
    return papelDoChecklist({ execucao, fotos, tratativas: acoes, marca })
  })

interface DoPeriodo {
  periodo: Periodo
  execucoes: readonly ExecucaoLida[]
  correcoes: IndicadoresDasAcoes
  marca: MarcaDoPapel
}

export const abrirRelatorioDoPeriodo = (ler: () => Promise<DoPeriodo>): Promise<string | null> =>
  comJanela('o relatório do período', async () => {
    const pedido = await ler()
    return papelDoPeriodo({ ...pedido, fotos: await lerFotos(fotosDoPeriodo(pedido.execucoes), enderecoDaFoto) })
  })
