/*
 * Holds the state of the form that records an absence and saves it by one of two routes. registrar
 * checks the errors, then either zeroes the schedule, for the licences that call for it, or writes
 * the absence days with their receipt, health data and the removal of hand-marked absences. Both
 * routes run inside gravar and share one error message. One grupoId, created with the form, ties
 * together what is saved.
 */
import { onde } from '@nuvem/cliente/banco'
import { novoId } from '@nuvem/comum/caminhos'
import { useState } from 'react'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { useCollection, useDoc } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { pluralizar } from '@/data/texto/basico'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { type Ausencia, datasDoPeriodo } from '@/escalas/jornada/ausenciasPorDia'
import { motivoDaAusencia } from '@/escalas/jornada/motivosDeAusencia'
import { confirmarSeMesFechado } from '@/escalas/mesFechado/confirmarSeMesFechado'
import type { QuemPaga } from '@/escalas/mesFechado/mesFechado'
import { podeZerarEscalas } from '@/escalas/zerar/direitos'
import { useAcaoDaEscalaZerada } from '@/escalas/zerar/useAcaoDaEscalaZerada'
import type { AjusteDeFrequencia } from '@/ponto/tipos'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { faltasDosDias } from '../diasQueFaltou'
import { AJUSTES, lerFaltasAMao, tirarFaltasAMao } from '../faltasAMao'
import { type CadastroDeSaude, COLECAO_CADASTROS_SAUDE } from '../saude/cadastros/cadastroDeSaude'
import { criarProfissionalSeNaoExiste } from '../saude/cadastros/gravarProfissional'
import { enviarComprovante, gravarDias } from './gravarLancamento'
import {
  diasAbonadosPorInteiro,
  diasDoLancamento,
  errosDoLancamento,
  LANCAMENTO_EM_BRANCO,
  motivoDeZerar,
  ultimoDiaDe,
} from './lancamento'
import { gravarSaudeDaAusencia, useLeSaude } from './saudeDaAusencia'
import { lerSaudeDigitada, SAUDE_EM_BRANCO } from './saudeDoLancamento'

export interface AusenciasDaPessoa {
  funcionarioId: string
  postoId?: string
  /** O nome de quem registra. */
  autor: string
  ausencias: readonly Ausencia[]
  /** De quem se pergunta se o mês já fechou. */
  quemPaga?: QuemPaga
}

export function useLancamento({ funcionarioId, postoId = '', autor, ausencias, quemPaga }: AusenciasDaPessoa) {
  const notify = useToast()
  const { ator } = useAuth()
  const leSaude = useLeSaude()
  const zerada = useAcaoDaEscalaZerada()
  const cadastros = useCollection<CadastroDeSaude>(leSaude ? COLECAO_CADASTROS_SAUDE : semColecao).data
  const funcionarioNome = useDoc<{ id: string; nome: string }>('funcionarios_quadro', funcionarioId).data?.nome
  const ajustes = useCollection<AjusteDeFrequencia>(AJUSTES, onde('funcionarioId', '==', funcionarioId)).data
  // Created once and kept across renders, so a second try after a failure reuses the same id, and
  // outras can leave out this entry's own days.
  const [grupoId] = useState(novoId)
  const [form, setForm] = useState(() => ({ ...LANCAMENTO_EM_BRANCO, de: hoje() }))
  const [digitada, setDigitada] = useState(SAUDE_EM_BRANCO)
  const [arquivo, setArquivo] = useState<File | null>(null)
  const { gravar, gravando } = useGravacao({ mostrarErro: zerada.setErro })
  // Enquanto a gravação espera, os dias dela já estão entre os da pessoa.
  const outras = ausencias.filter(ausencia => ausencia.grupoId !== grupoId)
  // Set just for motives that come with a certificate; it decides whether health data is asked for
  // and which delivery fields the days carry.
  const { atestado } = motivoDaAusencia(form.motivo)
  const pedeSaude = leSaude && !!atestado
  // ausencias is passed empty because only the adjustments matter here: the absences marked by
  // hand on days this entry would excuse in full.
  const { aMao: faltasAMao } = faltasDosDias({ ausencias: [], ajustes }, diasAbonadosPorInteiro(form))

  // Health data typed before switching to a motive without a certificate is read as blank, so it
  // is neither checked nor saved.
  const lida = () => lerSaudeDigitada(pedeSaude ? digitada : SAUDE_EM_BRANCO, cadastros)
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({ ...errosDoLancamento(form, outras), ...lida().erros }))

  async function zerarAEscala(motivo: string) {
    // Thrown inside gravar, whose errors go to zerada.setErro, the same place the schedule action
    // reports to.
    if (!podeZerarEscalas(ator))
      throw new Error('Esta licença zera a escala, e isso é do DP (Admin, RH ou Financeiro).')
    const pedido = { inicio: form.de, fim: form.ate || null, motivo, observacao: form.observacao.trim() || null }
    const acao = { acao: 'zerar' as const, loteId: grupoId, funcionarioIds: [funcionarioId], pedido }
    // The success message was already handed to executar, hence the empty string; null is also
    // what gravarAusencia answers when nothing was saved.
    return (await zerada.executar(acao, 'Licença lançada. Ela aparece na aba Escala zerada.')) ? '' : null
  }

  async function gravarAusencia() {
    const { saude, aCadastrar } = lida()
    const datas = datasDoPeriodo(form.de, ultimoDiaDe(form))
    // Asked before the upload and any write, so declining leaves nothing behind.
    if (!(await confirmarSeMesFechado(datas, quemPaga, pedirConfirmacao))) return null
    // The receipt is uploaded while the days are being built: if that fails, no day is written. A
    // certificate entered by someone who may read health data starts as 'aceito' under their name;
    // from others it starts as 'recebido'.
    const dias = diasDoLancamento(form, {
      funcionarioId,
      funcionarioNome,
      postoId,
      grupoId,
      registradoPor: autor,
      comprovanteUrl: arquivo ? await enviarComprovante(funcionarioId, arquivo) : undefined,
      ...(atestado && { entregueEm: agoraEmISO() }),
      ...(atestado && (leSaude ? { situacao: 'aceito', situacaoPorNome: autor } : { situacao: 'recebido' })),
    })
    // A ausência vale sem eles: a falha se diz à parte, e não convida a lançar de novo.
    const aParte = (oQue: string) => (falha: unknown) => notify(mensagemDeErro(falha, oQue), 'error')
    // Not awaited: the absence does not wait for the professional's registration, and a failure
    // just shows a notice.
    if (aCadastrar) criarProfissionalSeNaoExiste(aCadastrar).catch(aParte('pôr o profissional no cadastro'))
    const daPagina = ajustes.filter(({ data }) => faltasAMao.includes(data))
    // The first and third calls handle their own failures, so only gravarDias can make the whole
    // step fail.
    const [faltas] = await Promise.all([
      // A página pode ainda não as ter recebido; sem rede, só se sabem as dela.
      lerFaltasAMao(funcionarioId, diasAbonadosPorInteiro(form)).catch(() => daPagina),
      gravarDias(dias),
      saude && gravarSaudeDaAusencia({ grupoId, funcionarioId, ...saude }).catch(aParte('gravar os dados de saúde')),
    ])
    // Runs after the days are stored: had that write failed, the hand-marked absences would still
    // be in place.
    const semAFalta = await tirarFaltasAMao(faltas, dias)
    return `Ausência registrada: ${pluralizar(dias.length, 'dia', 'dias')}. ${semAFalta}`.trim()
  }

  /** Responde se gravou. */
  async function registrar(): Promise<boolean> {
    // cobrarErros is true when there are errors, and then nothing is sent.
    if (cobrarErros()) return false
    // A motive here means the licence zeroes the schedule, and no absence days are written.
    const motivo = motivoDeZerar(form)
    return gravar(() => (motivo ? zerarAEscala(motivo) : gravarAusencia()), 'registrar a ausência')
  }

  return {
    funcionarioNome,
    form,
    digitada,
    arquivo,
    setArquivo,
    cadastros,
    outras,
    faltasAMao,
    leSaude,
    pedeSaude,
    gravando,
    registrar,
    erro: zerada.erro,
    erros,
    // Merges into the latest state, so two changes made before the next render are both kept.
    mudar: (mudanca: Partial<typeof form>) => setForm(atual => ({ ...atual, ...mudanca })),
    mudarSaude: (mudanca: Partial<typeof digitada>) => setDigitada(atual => ({ ...atual, ...mudanca })),
  }
}
