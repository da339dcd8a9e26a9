import { useState } from 'react'
import { agoraEmISO } from '@/data/calendario/fuso'
import { juntarOuRecusar } from '@/data/gravacao/mudancasDaEdicao'
import { useToast } from '@/data/ui/avisos/toasts'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { comALiberacao, liberacaoDaRubrica, montarRubricaLancavel, semALiberacao } from '../liberarRubrica'
import { ligarVerbasNaEmpresa } from '../ligacoes/ligarNaEmpresa'
import { nomeDaVerba, type RubricaDaEmpresa, rotuloDaRubrica, rubricaDaVerba } from '../rubricaDaEmpresa'
import { type FormularioDaRubrica, liberacaoDoFormulario } from './formulario'
import type { RubricasNaTela } from './useRubricasDaEmpresa'

const DUAS_HORAS_EXTRAS =
  '\n\nA hora extra tem duas verbas: dia útil e domingo/feriado. Para as duas rubricas saírem em linhas próprias, ligue cada uma à sua verba.'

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

export function useGravacaoDaRubrica(linha: RubricaDaEmpresa, { linhas, dp }: RubricasNaTela, aoFechar: () => void) {
  const { ator } = useAuth()
  const notify = useToast()
  const [salvando, setSalvando] = useState(false)
  const liberadas = dp.config.rubricasLancaveis
  const [aoAbrir] = useState(() => liberacaoDaRubrica(liberadas, linha))
  const rotulo = rotuloDaRubrica(linha)

  const tirarDaLista = () => dp.salvar({ rubricasLancaveis: semALiberacao(liberadas, linha) })

  function concluir(frase: string) {
    notify(frase)
    aoFechar()
  }

  async function ligar(verba: string) {
    if (!verba) return notify('Escolha a verba do sistema.', 'error')
    const antiga = rubricaDaVerba(linhas, verba)
    if (antiga && antiga.id !== linha.id && !(await confirmarTroca(verba, antiga, linha))) return
    const { recusadas } = await ligarVerbasNaEmpresa(linha.empresaId, [{ verba, codigo: linha.codigo }])
    if (recusadas[0]) return notify(`Não foi ligada: ${recusadas[0].motivo}`, 'error')
    if (liberacaoDaRubrica(liberadas, linha)) await tirarDaLista()
    concluir(`${rotulo} agora é o código de "${nomeDaVerba(verba)}" no contracheque. Nada vai ao governo sozinho.`)
  }

  async function liberar(form: FormularioDaRubrica) {
    const pedido = { ...liberacaoDoFormulario(form), linha, quem: ator?.nome || ator?.uid, agora: agoraEmISO() }
    const { cfg, erro } = montarRubricaLancavel(pedido)
    if (!cfg) return notify(erro, 'error')
    const guardada = liberacaoDaRubrica(liberadas, linha)
    const nova = aoAbrir && guardada ? juntarOuRecusar(aoAbrir, cfg, guardada) : cfg
    await dp.salvar({ rubricasLancaveis: comALiberacao(liberadas, nova) })
    concluir(`${rotulo} já aparece nos lançamentos da Prévia desta empresa.`)
  }

  async function gravar(trabalho: () => Promise<void>) {
    setSalvando(true)
    await trabalho().catch(erro => notify(`Não foi gravado: ${mensagemDeErro(erro)}`, 'error'))
    setSalvando(false)
  }

  return {
    salvando,
    salvar: (form: FormularioDaRubrica) => gravar(() => (form.jeito === 'ponto' ? ligar(form.verba) : liberar(form))),
    pararDeUsar: () =>
      gravar(async () => {
        await tirarDaLista()
        concluir(`${rotulo} saiu da lista de lançamentos. O que já foi lançado com ela continua como está.`)
      }),
  }
}
