/*
 * Saves the decision taken in the rubrica dialog, by one of two exclusive paths. With the mode
 * 'ponto' the code is linked to a payroll verba; with the others the rubrica enters the company
 * settings' list of entries that can be launched. Both paths, and the removal from that list, run
 * through the same save hook, which turns failures into messages. The dialog closes only when that
 * hook returns something truthy.
 */
import { useState } from 'react'
import { agoraEmISO } from '@/data/calendario/fuso'
import { juntarOuRecusar } from '@/data/gravacao/mudancasDaEdicao'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import {
  comALiberacao,
  errosDaLiberacao,
  liberacaoDaRubrica,
  montarRubricaLancavel,
  semALiberacao,
} from '../liberarRubrica'
import { ligarVerbasNaEmpresa } from '../ligacoes/ligarNaEmpresa'
import { nomeDaVerba, type RubricaDaEmpresa, rotuloDaRubrica, rubricaDaVerba } from '../rubricaDaEmpresa'
import { type FormularioDaRubrica, liberacaoDoFormulario } from './formulario'
import type { RubricasNaTela } from './useRubricasDaEmpresa'

const DUAS_HORAS_EXTRAS =
  '\n\nA hora extra tem duas verbas: dia útil e domingo/feriado. Para as duas rubricas saírem em linhas próprias, ligue cada uma à sua verba.'

/**
 * Its own type lets the save hook tell a refused link, whose message is shown as it stands, from
 * other failures, which get the "Não foi gravado" prefix.
 */
class RubricaNaoLigada extends Error {}

/**
 * Resolves to the person's answer. The two overtime verbas get an extra paragraph, because each of
 * them needs its own rubrica to come out on its own line.
 */
function confirmarTroca(verba: string, antiga: RubricaDaEmpresa, nova: RubricaDaEmpresa): Promise<boolean> {
  const nome = nomeDaVerba(verba)
  const hoje = rotuloDaRubrica(antiga)
  const depois = rotuloDaRubrica(nova)
  const daHoraExtra = verba === 'horaExtra' || verba === 'horaExtraDomFer' ? DUAS_HORAS_EXTRAS : ''
  return pedirConfirmacao({
    titulo: `Trocar o código de "${nome}"?`,
    tom: 'atencao',
    mensagem: `"${nome}" hoje sai no contracheque como ${hoje}. Ligar a ${depois} troca para ${nova.codigo}: a ${antiga.codigo} deixa de sair por esta verba.${daHoraExtra}`,
    detalhes: [
      { rotulo: 'Hoje', valor: hoje },
      { rotulo: 'Depois', valor: depois },
    ],
    confirmar: `Trocar para ${nova.codigo}`,
  })
}

export function useGravacaoDaRubrica(
  form: FormularioDaRubrica,
  linha: RubricaDaEmpresa,
  { linhas, dp }: RubricasNaTela,
  aoFechar: () => void,
) {
  const { ator } = useAuth()
  const { gravar, gravando: salvando } = useGravacao({
    frase: erro => (erro instanceof RubricaNaoLigada ? erro.message : `Não foi gravado: ${mensagemDeErro(erro)}`),
  })
  const liberadas = dp.config.rubricasLancaveis
  // Kept from the first render on purpose: it is the base against which liberar compares the edit
  // with what is stored by then. Computed on each render, it would follow other people's changes
  // and hide them.
  const [aoAbrir] = useState(() => liberacaoDaRubrica(liberadas, linha))
  const rotulo = rotuloDaRubrica(linha)

  const tirarDaLista = () => dp.salvar({ rubricasLancaveis: semALiberacao(liberadas, linha) })

  const pedido = () => ({
    ...liberacaoDoFormulario(form),
    linha,
    quem: ator?.nome || ator?.uid,
    agora: agoraEmISO(),
  })
  const daVerba = form.jeito === 'ponto'
  // Each path checks only its own fields; spreading false adds nothing, so the release errors
  // don't block a link to a verba.
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({
    verba: daVerba && !form.verba && 'Escolha a verba do sistema.',
    ...(!daVerba && errosDaLiberacao(pedido())),
  }))

  // Returns null when the person declines the swap, so there is no success phrase. No question is
  // asked if the verba is free or already belongs to this rubrica.
  async function ligar(verba: string) {
    const antiga = rubricaDaVerba(linhas, verba)
    if (antiga && antiga.id !== linha.id && !(await confirmarTroca(verba, antiga, linha))) return null
    const { recusadas } = await ligarVerbasNaEmpresa(linha.empresaId, [{ verba, codigo: linha.codigo }])
    if (recusadas[0]) throw new RubricaNaoLigada(`Não foi ligada: ${recusadas[0].motivo}`)
    // Comes after the link on purpose: a refusal throws above, and the rubrica then stays in the
    // list of entries instead of ending up in neither place.
    if (liberacaoDaRubrica(liberadas, linha)) await tirarDaLista()
    return `${rotulo} agora é o código de "${nomeDaVerba(verba)}" no contracheque. Nada vai ao governo sozinho.`
  }

  async function liberar() {
    const { cfg, erro } = montarRubricaLancavel(pedido())
    if (!cfg) throw new Error(erro)
    const guardada = liberacaoDaRubrica(liberadas, linha)
    // The merge needs both versions, the one from opening and the one stored now. If either is
    // missing there is nothing to reconcile and the new settings go in whole.
    const nova = aoAbrir && guardada ? juntarOuRecusar(aoAbrir, cfg, guardada) : cfg
    await dp.salvar({ rubricasLancaveis: comALiberacao(liberadas, nova) })
    return `${rotulo} já aparece nos lançamentos da Prévia desta empresa.`
  }

  async function pararDeUsar() {
    await tirarDaLista()
    return `${rotulo} saiu da lista de lançamentos. O que já foi lançado com ela continua como está.`
  }

  return {
    salvando,
    erros,
    async salvar() {
      // Validation stops the save before anything is written.
      if (cobrarErros()) return
      if (await gravar(() => (daVerba ? ligar(form.verba) : liberar()))) aoFechar()
    },
    pararDeUsar: async () => (await gravar(pararDeUsar)) && aoFechar(),
  }
}
