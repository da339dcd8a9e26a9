import { bancoDeDados, novoLote } from '@nuvem/cliente/banco'
import { recusa, recusarSe } from '@nuvem/comum/erros'
import { diaBr } from '@/data/calendario/textos'
import { docDoAmbiente, novoDocumento } from '@/data/leituras/referencias'
import { justificativaValida, MINIMO_DA_JUSTIFICATIVA } from '@/data/texto/justificativa'
import type { RegistroDeAuditoria } from '@/data/trilha/mudanca'
import { montarRegistroDeAuditoria } from '@/data/trilha/registro'
import type { RondaSemTrilha } from './rondaSemTrilha'

/** Cada registro traz a trilha, de uns 100 kB nas rondas compridas, e uma gravação não abre mais de 16 MB. */
const POR_LOTE = 100
const MAIOR_MOTIVO = 500

const erroDoMotivo = (motivo: string): string =>
  justificativaValida(motivo) ? '' : `Escreva o motivo (pelo menos ${MINIMO_DA_JUSTIFICATIVA} letras).`

/** A entrada da trilha, que fica no lugar do registro; nula quando não se sabe quem está a excluir. */
function registroDaExclusao(execucao: RondaSemTrilha, motivoDigitado: string): RegistroDeAuditoria | null {
  const registro = montarRegistroDeAuditoria({
    acao: 'exclusao',
    colecao: 'rondas_execucoes',
    docId: execucao.id,
    antes: execucao,
    depois: null,
  })
  if (!registro) return null
  const motivo = motivoDigitado.trim().slice(0, MAIOR_MOTIVO)
  const { rondaNome, data, funcionarioNome } = execucao
  const quem = funcionarioNome ? ` (${funcionarioNome})` : ''
  const alvo = `${rondaNome || 'ronda'} — ${diaBr(data) || 'sem data'}${quem}`
  return {
    ...registro,
    setor: 'Operações',
    alvo,
    resumo: `Excluiu o registro da ronda "${alvo}". Motivo: ${motivo}`,
    mudancas: [{ campo: 'Motivo da exclusão', antes: '', depois: motivo }],
  }
}

/**
 * Cada lote leva os registros e as entradas deles: ou entra inteiro, ou nada dele acontece. Os que eles escondiam saem da vista, e não
 * se apagam: o telefone de uma dessas voltas ainda pode trazer o que guardou sem sinal.
 */
export async function excluirExecucoes(
  execucoes: readonly RondaSemTrilha[],
  motivo: string,
  escondidas: readonly RondaSemTrilha[] = [],
): Promise<void> {
  recusarSe(erroDoMotivo(motivo))
  const saem = [...escondidas, ...execucoes]
  for (let i = 0; i < saem.length; i += POR_LOTE) {
    const lote = novoLote(bancoDeDados)
    for (const execucao of saem.slice(i, i + POR_LOTE)) {
      const registro = registroDaExclusao(execucao, motivo)
      if (!registro)
        throw recusa('Sem o seu login identificado, a exclusão não fica registrada. Entre de novo e tente.')
      lote.criar(novoDocumento('logs'), { ...registro })
      const registrada = docDoAmbiente('rondas_execucoes', execucao.id)
      if (escondidas.includes(execucao)) lote.atualizar(registrada, { excluida: true })
      else lote.apagar(registrada)
    }
    await lote.confirmar()
  }
}
