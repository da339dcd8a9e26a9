/*
 * Sends a zeroed-schedule action to the server and handles one refusal specially: closed payroll
 * months. In that case the user is asked, and a yes repeats the same request with an explicit
 * confirmation.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { comoLista } from '@nuvem/comum/valores'
import type { Mes } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import type { PedidoDeConfirmacao } from '@/data/ui/janelas/perguntas'
import { lerOrgIdAtual } from '@/sessao/ambiente'
import { lerFalha } from '@/sessao/erros/falha'
import type { RespostaDaEscalaZerada } from './servidor/escalaZeradaLancar.funcao'

const chamar = noServidor<typeof import('./servidor/escalaZeradaLancar.funcao')>('escalaZeradaLancar')

/**
 * The conditional makes `Omit` apply to each variant of the union separately; applied directly, it
 * would keep just the keys common to them.
 */
type SemOAmbiente<T> = T extends unknown ? Omit<T, 'orgId' | 'confirmarFechadas'> : never
export type AcaoDaEscalaZerada = SemOAmbiente<Parameters<typeof chamar>[0]>

function perguntaDasCompetenciasFechadas(mensagem: string, competencias: readonly Mes[]): PedidoDeConfirmacao {
  // Cutting to seven characters keeps year and month, such as 2026-03.
  const meses = competencias.map(mes => mesBr(mes.slice(0, 7))).join(', ')
  const varias = competencias.length > 1
  return {
    titulo: varias ? `As folhas de ${meses} já estão fechadas` : `A folha de ${meses} já está fechada`,
    tom: 'atencao',
    mensagem,
    detalhes: [{ rotulo: varias ? 'Competências fechadas' : 'Competência fechada', valor: meses }],
    aviso: 'A confirmação fica gravada na trilha do lançamento, com o seu nome.',
    confirmar: 'Gravar assim mesmo',
    cancelar: 'Voltar',
  }
}

/** Sem o ponto final: o texto entra no meio de outra frase. */
export const mensagemDoErroDoServidor = (erro: unknown): string =>
  lerFalha(erro)
    .frase.replace(/^(\w*Error|ErroDaNuvem):\s*/, '')
    .replace(/\.$/, '') || 'erro de conexão'

/** Nulo: a pessoa não quis mexer numa folha fechada, e nada foi gravado. */
export async function lancarEscalaZerada(
  dados: AcaoDaEscalaZerada,
  perguntar: (pergunta: PedidoDeConfirmacao) => Promise<boolean>,
): Promise<RespostaDaEscalaZerada | null> {
  const pedido = { ...dados, orgId: lerOrgIdAtual() }
  try {
    // The `await` is needed for a rejected call to be caught here instead of going straight to the
    // caller.
    return await chamar(pedido)
  } catch (erro) {
    const { codigo, frase, detalhes } = lerFalha(erro)
    const fechadas = codigo === 'failed-precondition' ? comoLista<Mes>(detalhes.competenciasFechadas) : []
    // Other errors, and a failed precondition that lists no months, go on to the caller untouched.
    if (!fechadas.length) throw erro
    if (!(await perguntar(perguntaDasCompetenciasFechadas(frase, fechadas)))) return null
    // A failure in this second attempt is not caught, so the question is asked at most once.
    return chamar({ ...pedido, confirmarFechadas: true })
  }
}
