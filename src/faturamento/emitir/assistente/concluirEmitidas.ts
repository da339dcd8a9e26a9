/*
 * Takes each invoice just issued through its tax note and then its delivery to the customer, and
 * returns one row per result in the same order. The caller picks the steps by passing their
 * functions or leaving them out. A step that rejects becomes a failed outcome with its text, which
 * lets the loop move on to the next invoice.
 */
import { mensagemDeErroDaFatura } from '@/sessao/erros/frases'
import type { Fatura } from '../../tipos'
import type { ResultadoDaLinha } from '../emitirLote'
import { emissaoDeuCerto, faturaDoResultado } from '../resultadoDaEmissao'

type Desfecho = { ok: boolean; texto: string }

export interface LinhaDoAssistente extends Desfecho {
  chave: string
  cliente: string
  /**
   * Says whether this run issued the invoice. `ok` also needs the later steps to succeed, so a row
   * can be issued and still not ok.
   */
  emitida: boolean
  fatura?: ReturnType<typeof faturaDoResultado>
}

export interface DepoisDeEmitir {
  /** Cada passo só acontece quando vem a sua função. */
  emitirNota?: (faturaId: string) => Promise<Desfecho>
  /** Empresas que não emitem notas por aqui: as faturas delas saem e vão ao cliente sem nota. */
  semNota?: ReadonlySet<string>
  enviar?: (fatura: Fatura) => Promise<Desfecho>
  lerFatura: (faturaId: string) => Promise<Fatura | null>
  nomeDoCliente: (clienteId?: string) => string | undefined
  avisar: (andamento: string) => void
}

const falha = (texto: string): Desfecho => ({ ok: false, texto })

async function passosDa(
  faturaId: string,
  empresaId: string,
  vez: string,
  { emitirNota, semNota, enviar, lerFatura, avisar }: DepoisDeEmitir,
) {
  const passos: Desfecho[] = []
  if (emitirNota && !semNota?.has(empresaId)) {
    avisar(`Emitindo as notas… ${vez}`)
    const { ok, texto } = await emitirNota(faturaId).catch(erro => falha(mensagemDeErroDaFatura(erro, 'a nota fiscal')))
    passos.push({ ok, texto: ok ? 'nota enviada à prefeitura' : `nota não saiu: ${texto}` })
  }
  if (!enviar) return passos
  // With no note step `passos` is empty, so nothing holds the delivery back.
  if (passos.some(({ ok }) => !ok)) return [...passos, falha('não enviada ao cliente (resolva a nota antes)')]
  avisar(`Enviando ao cliente… ${vez}`)
  // The catch comes last so that it covers a failed read as well as a failed delivery.
  const envio = await lerFatura(faturaId)
    .then(fatura => (fatura ? enviar(fatura) : falha('não achei a fatura para enviar')))
    .catch(erro => falha(mensagemDeErroDaFatura(erro, 'o envio')))
  return [...passos, envio]
}

/** Uma fatura por vez; a nota ou o envio que falha não desfaz a emissão nem para as outras. */
export async function concluirEmitidas(
  resultados: readonly ResultadoDaLinha[],
  depois: DepoisDeEmitir,
): Promise<LinhaDoAssistente[]> {
  const linhas: LinhaDoAssistente[] = []
  for (const [i, resultado] of resultados.entries()) {
    const { chave, item, faturaId, numero } = resultado
    const linha = {
      chave,
      cliente: depois.nomeDoCliente(item.clienteId) ?? 'Sem cliente',
      fatura: faturaDoResultado(resultado),
    }
    // These rows keep the text the issuing gave them and skip both steps.
    if (!emissaoDeuCerto(resultado) || !faturaId) {
      linhas.push({ ...linha, ...falha(resultado.texto), emitida: false })
      continue
    }
    const passos = await passosDa(faturaId, item.empresaId ?? '', `${i + 1} de ${resultados.length}`, depois)
    const texto = [numero ? `fatura nº ${numero}` : 'fatura emitida', ...passos.map(passo => passo.texto)].join(' · ')
    // `every` is true for an empty list, so an invoice with no further steps counts as ok.
    linhas.push({ ...linha, texto, ok: passos.every(({ ok }) => ok), emitida: true })
  }
  return linhas
}
