import { useCallback, useEffect, useRef, useState } from 'react'
import { hoje } from '@/data/calendario/fuso'
import { quantidadeComNome } from '@/data/calendario/textos'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { useToast } from '@/data/ui/avisos/toasts'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import type { AvisoDaAcao } from '../saida/avisoDaSaida'
import { acabouDeSerAdmitida } from '../saida/ultimoDia'
import { estaAtiva, ultimoDiaAteHoje } from '../situacaoDaPessoa'
import type { Funcionario } from '../tipos'
import { type AcaoEmMassa, agirEmMassa, concluirDesligamento } from './acoesEmMassa'
import type { PessoaDaLista } from './pessoasDaLista'

const TEXTOS: Record<AcaoEmMassa, { titulo: (n: number) => string; mensagem: string; confirmar: string }> = {
  excluir: {
    titulo: n => `Excluir ${n} ficha(s)?`,
    mensagem: 'Só somem as fichas que nunca foram usadas. As que têm histórico ficam, e a lista diz quais são.',
    confirmar: 'Excluir',
  },
  desligar: {
    titulo: n => `Desligar ${n} pessoa(s) hoje?`,
    mensagem:
      'O último dia trabalhado de cada uma será hoje, ou o dia marcado de quem já saiu. Elas saem dos postos, das rondas e do relógio; o histórico fica.\n\nO salário deste mês passa ao termo de rescisão de cada uma. Quem segue com outro empregador, sem rescisão, desliga-se depois de fechar a folha.',
    confirmar: 'Desligar',
  },
}

/** Quem já saiu fica com o dia em que saiu, e quem tem o acerto confirmado, com o dia dele: só lá se muda. */
const podeSairHoje = (ficha: Funcionario | undefined): boolean =>
  !!ficha && estaAtiva(ficha) && (!ficha.rescisaoId || ultimoDiaAteHoje(ficha) === ficha.desligamentoEm)

/** A saída de hoje faria empregado, com verbas a pagar, de quem se admitiu e não veio. */
function avisoDosRecentes(fichas: readonly Funcionario[]): string | undefined {
  const recentes = fichas.filter(ficha => acabouDeSerAdmitida(ficha, ultimoDiaAteHoje(ficha))).length
  if (!recentes) return undefined
  const foram = quantidadeComNome(recentes, 'foi admitida', 'foram admitidas')
  return `${foram} há menos de 30 dias. De quem nunca apareceu, desligue pela ficha, com a véspera da admissão.`
}

interface Escolhidas {
  acao: AcaoEmMassa
  selecao: ReadonlySet<string>
  /** As que os filtros de agora não mostram. */
  escondidas: number
  /** Todas as que a pessoa lê: as marcadas podem ser de uma empresa que o cabeçalho já não mostra. */
  fichas: readonly Funcionario[]
}

/** O que se faz com as fichas a partir da lista, e o que a página diz enquanto faz e depois. */
export function useAcoesDaLista() {
  const notify = useToast()
  const [concluindo, setConcluindo] = useState('')
  const [progresso, setProgresso] = useState('')
  const [falha, setFalha] = useState('')
  const parada = useRef(false)
  const aberta = useRef(false)
  useEffect(() => {
    aberta.current = true
    return () => {
      aberta.current = false
    }
  }, [])

  /** O que deu errado leva tempo para ler e resolver: fica na página até alguém fechar, se ela ainda estiver aberta. */
  const avisar = useCallback(
    ({ texto, tipo }: AvisoDaAcao) => {
      if (tipo === 'success' || !aberta.current) notify(texto, tipo)
      setFalha(tipo === 'error' ? texto : '')
    },
    [notify],
  )

  const concluirSaida = useCallback(
    async ({ id, ficha }: PessoaDaLista) => {
      setConcluindo(id)
      avisar(await concluirDesligamento(ficha))
      setConcluindo('')
    },
    [avisar],
  )

  /** Responde se chegou ao fim, e não só à pergunta. */
  async function agir({ acao, selecao, escondidas, fichas }: Escolhidas): Promise<boolean> {
    const porId = mapaPorId(fichas)
    const ids = [...selecao].filter(id => acao === 'excluir' || podeSairHoje(porId.get(id)))
    const jaSairam = selecao.size - ids.length
    if (!ids.length) {
      notify('Todas as pessoas selecionadas já estão desligadas, ou têm a saída confirmada.', 'error')
      return false
    }
    const { titulo, mensagem, confirmar } = TEXTOS[acao]
    const confirmou = await pedirConfirmacao({
      titulo: titulo(ids.length),
      tom: 'perigo',
      mensagem,
      aviso: acao === 'desligar' ? avisoDosRecentes(ids.flatMap(id => porId.get(id) ?? [])) : undefined,
      detalhes: [
        { rotulo: 'Selecionadas', valor: selecao.size },
        ...(escondidas ? [{ rotulo: 'Fora do filtro de agora', valor: escondidas }] : []),
        ...(jaSairam
          ? [{ rotulo: 'Já desligadas, ou com a saída confirmada: ficam como estão', valor: jaSairam }]
          : []),
      ],
      confirmar,
    })
    if (!confirmou) return false
    parada.current = false
    const fichaDe = (id: string) => porId.get(id)
    const parar = () => parada.current
    avisar(await agirEmMassa({ acao, ids, fichaDe, hoje: hoje(), aoAndar: setProgresso, parar }))
    setProgresso('')
    return true
  }

  return {
    concluindo,
    progresso,
    falha,
    esquecerFalha: () => setFalha(''),
    avisar,
    concluirSaida,
    agir,
    parar: () => {
      parada.current = true
    },
  }
}
