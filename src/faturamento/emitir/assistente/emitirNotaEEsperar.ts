import { consulta, onde, ouvir } from '@nuvem/cliente/banco'
import { colecaoDoAmbiente } from '@/data/leituras/referencias'
import { emitirNotaDaFatura } from '../../notas/nfse'
import { notaAutorizada } from '../../notas/situacaoDaNota'
import type { NotaFiscalServico } from '../../tipos'

type Desfecho = { ok: boolean; texto: string }

const ESPERA_MS = 45_000
const SEM_RESPOSTA = { ok: false, texto: 'a prefeitura ainda não respondeu — acompanhe em Notas fiscais' }

function desfechoDa(nota: NotaFiscalServico | undefined): Desfecho | null {
  if (!nota) return null
  if (notaAutorizada(nota)) return { ok: true, texto: '' }
  if (nota.situacao === 'rejeitada') return { ok: false, texto: nota.motivoRejeicao?.texto ?? 'a prefeitura a recusou' }
  return nota.situacao === 'erro_transitorio' ? SEM_RESPOSTA : null
}

function esperarANota(faturaId: string): Promise<Desfecho> {
  return new Promise(responder => {
    function terminar(desfecho: Desfecho | null) {
      if (!desfecho) return
      clearTimeout(prazo)
      parar()
      responder(desfecho)
    }
    const prazo = setTimeout(terminar, ESPERA_MS, SEM_RESPOSTA)
    const parar = ouvir(consulta(colecaoDoAmbiente('notas_fiscais'), onde('faturaId', '==', faturaId)), {
      next: ({ docs }) => terminar(desfechoDa(docs[0]?.data() as NotaFiscalServico | undefined)),
      error: () => terminar(SEM_RESPOSTA),
    })
  })
}

/**
 * Para uma fatura que acabou de sair e ainda não tem nota. O pedido volta com a nota na fila: sem esperar, o e-mail iria
 * sem ela, e uma recusa passaria por sucesso.
 */
export async function emitirNotaEEsperar(faturaId: string): Promise<Desfecho> {
  const pedida = await emitirNotaDaFatura(faturaId)
  return pedida.ok ? esperarANota(faturaId) : pedida
}
