/*
 * Decides who may write a chamado and which name is stamped on it. A creation is checked by
 * abreComoDeve and an update by the conditions in escreveChamado, both reusing the limits and
 * messages of the form. assinaChamado tells the two apart by whether titulo is among the written
 * data.
 */
import type { OutroRegistro, RegraDaColecao } from '@nuvem/comum/acesso'
import { soMudou } from '@nuvem/comum/mudanca'
import type { DadosCrus } from '@nuvem/comum/valores'
import { primeiroErro } from '@/data/ui/formulario/errosPorCampo'
import { type Ator, atorPode, temPapel } from '@/sessao/permissoes/ator'
import { CAMPO } from '@/sessao/permissoes/conjuntos'
import { podeAbrir } from '@/sessao/permissoes/decidir'
import { CHAMADO_ABERTO, errosDoChamado, MAXIMO_DO_TEXTO, STATUS_DO_CHAMADO } from './chamado'

export const atendeChamados = (quem: Ator): boolean => temPapel(quem, ...CAMPO) && atorPode(quem, 'editar')

/** Um cliente cria o seu; a equipe só o atende. */
export const assinaChamado = (quem: Ator, { titulo }: DadosCrus): DadosCrus =>
  titulo === undefined ? { atendidoPorNome: quem.nome } : { abertoPorNome: quem.nome }

/**
 * Every condition must hold. A missing posto is refused, and so is one whose client differs from
 * the chamado's: p2 of c2 in a chamado of c1 fails on the last comparison.
 */
function abreComoDeve(quem: Ator, chamado: DadosCrus, outro: OutroRegistro): boolean {
  const posto = outro('postos', chamado.postoId)
  return (
    quem.role === 'Cliente' &&
    podeAbrir(quem.role, 'chamados', quem.permissoes, quem.isSuperAdmin) &&
    chamado.status === CHAMADO_ABERTO &&
    !chamado.resposta &&
    !chamado.atendidoPorNome &&
    !primeiroErro(errosDoChamado(chamado)) &&
    // O cliente do chamado já é o desta conta: as linhas que ela lê são as que pode gravar.
    !!posto &&
    posto.clienteId === chamado.clienteId
  )
}

export const escreveChamado: RegraDaColecao<Ator>['escreve'] = (quem, mudanca, outro) => {
  const { antes, depois } = mudanca
  // No depois means a deletion, which is refused to everyone; no antes means a creation.
  if (!depois) return false
  if (!antes) return abreComoDeve(quem, depois, outro)
  const { status, resposta = '' } = depois
  // atendidoPorNome is on the list because assinaChamado adds it to updates. Object.hasOwn leaves
  // out inherited names such as toString, which the in operator would accept as a status.
  return (
    atendeChamados(quem) &&
    soMudou(mudanca, ['status', 'resposta', 'atendidoPorNome', 'atualizadoEm']) &&
    Object.hasOwn(STATUS_DO_CHAMADO, String(status)) &&
    typeof resposta === 'string' &&
    resposta.length <= MAXIMO_DO_TEXTO
  )
}
