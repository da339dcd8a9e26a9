import { onde } from '@nuvem/cliente/banco'
import { useState } from 'react'
import { useQuadroDaEquipe } from '@/cadastro/equipe/useQuadroDaEquipe'
import type { Mes } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { useColecaoConferida, useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { useTemServidor } from '@/data/offline/useTemServidor'
import { mesEmConferencia } from '@/ponto/espelho/mesEmConferencia'
import { useEmpresa } from '@/sessao/empresa'
import { empresasPorFechar } from '../fechamento/folhaDoGrupo'

/** O que acabou, enquanto alguma das empresas à vista não o fechar; depois, o de agora. Nulo até se saber. */
function useMesProposto(): Mes | null {
  const { pertenceEmpresa } = useEmpresa()
  const temServidor = useTemServidor()
  const dia = hoje()
  const equipe = useQuadroDaEquipe()
  const mes = mesEmConferencia(dia, equipe.data)
  const acabou = mes < dia.slice(0, 7)
  const empresas = useCollection(acabou ? 'empresas' : semColecao)
  const fechadas = useColecaoConferida(acabou ? 'folhas_fechadas' : semColecao, onde('competencia', '==', mes))
  if (!acabou) return mes
  // Sem servidor, a tela diz logo que não dá para calcular, em vez de esperar pelo que não vem.
  if ([equipe, empresas, fechadas].some(({ carregando }) => carregando)) return temServidor ? null : mes
  const daTela = empresas.data.filter(({ id }) => pertenceEmpresa(id))
  const tudoFechado = !fechadas.erro && !empresasPorFechar(daTela, fechadas.data, mes).length
  return tudoFechado && daTela.length ? dia.slice(0, 7) : mes
}

/** Depois de aberto, o mês fica: quem acaba de o fechar ainda vai publicar os contracheques dele. */
export function useMesAoAbrir(): Mes | null {
  const proposto = useMesProposto()
  const [aberto, abrir] = useState(proposto)
  // A empresa que se escolhe a seguir pode dever um mês que a outra já fechou.
  if (proposto && (!aberto || proposto < aberto)) abrir(proposto)
  return aberto
}
