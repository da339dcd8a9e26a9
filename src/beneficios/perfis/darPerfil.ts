import type { Funcionario } from '@/cadastro/tipos'
import { gravarEdicao } from '@/data/gravacao/edicao'
import type { Notificar } from '@/data/ui/avisos/toasts'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { usuarioAtual } from '@/sessao/atual'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { type Ator, atorPode } from '@/sessao/permissoes/ator'
import { leColecaoInteira } from '@/sessao/permissoes/dados'
import type { PerfilBeneficio } from '../tipos'
import { emPessoas } from './grupo'
import { nomeDoPerfil, type TrocaDePerfil, trocarPerfilDaPessoa } from './perfis'

export const podeDarPerfil = (ator: Ator | null): boolean =>
  !!ator && leColecaoInteira('funcionarios', ator) && atorPode(ator, 'editar')

interface Entrega extends Pick<TrocaDePerfil, 'origem' | 'postoId'> {
  oQueSeFazia: string
  aoAvancar?: (feitas: number) => void
}

/** Uma ficha de cada vez: a que falha não segura as outras. */
export async function gravarPerfilNasFichas(fichas: readonly Funcionario[], perfilId: string, entrega: Entrega) {
  const { origem = 'lote', postoId, oQueSeFazia, aoAvancar } = entrega
  const por = usuarioAtual()?.uid
  const gravadas = new Set<string>()
  const falhas: string[] = []
  for (const ficha of fichas) {
    try {
      const mudanca = trocarPerfilDaPessoa(ficha, perfilId, { origem, postoId, por })
      await gravarEdicao('funcionarios', ficha.id, ficha, mudanca)
      gravadas.add(ficha.id)
    } catch (erro) {
      falhas.push(`${ficha.nome || 'Sem nome'}: ${mensagemDeErro(erro, oQueSeFazia)}`)
    }
    aoAvancar?.(gravadas.size + falhas.length)
  }
  return { gravadas, falhas }
}

const NOMES_A_VISTA = 12
const FALHAS_A_VISTA = 3

function confirmarEntrega(fichas: readonly Funcionario[], nome: string): Promise<boolean> {
  const resto = fichas.length - NOMES_A_VISTA
  return pedirConfirmacao({
    tom: 'info',
    titulo: `Dar o perfil "${nome}" a ${emPessoas(fichas.length)}?`,
    mensagem: [
      ...fichas.slice(0, NOMES_A_VISTA).map(ficha => `• ${ficha.nome}`),
      ...(resto > 0 ? [`… e mais ${resto}`] : []),
      '',
      'O VT sem rota e o VR/VA delas passam a sair por este perfil no próximo pedido. Quem já tem perfil não muda.',
    ].join('\n'),
    detalhes: [
      { rotulo: 'Perfil', valor: nome },
      { rotulo: 'Pessoas sem perfil', valor: fichas.length },
    ],
    aviso: 'Cada ficha é gravada na hora e a troca fica no histórico dela.',
    confirmar: `Dar o perfil a ${emPessoas(fichas.length)}`,
    cancelar: 'Voltar',
  })
}

/** Verdadeiro quando alguma ficha mudou. */
export async function darAQuemNaoTem(fichas: readonly Funcionario[], perfil: PerfilBeneficio, notify: Notificar) {
  const nome = nomeDoPerfil(perfil)
  if (!fichas.length || !(await confirmarEntrega(fichas, nome))) return false
  const { gravadas, falhas } = await gravarPerfilNasFichas(fichas, perfil.id, { oQueSeFazia: 'gravar' })
  const quais = falhas.slice(0, FALHAS_A_VISTA).join('; ') + (falhas.length > FALHAS_A_VISTA ? '…' : '')
  if (falhas.length) notify(`Perfil dado a ${gravadas.size} de ${fichas.length}. Não gravou: ${quais}`, 'error')
  else notify(`Perfil "${nome}" dado a ${fichas.length} pessoa(s). Está no histórico de cada ficha.`)
  return gravadas.size > 0
}
