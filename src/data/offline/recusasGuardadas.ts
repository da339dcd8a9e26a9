import type { EscritaRecusada } from '@nuvem/cliente/fila'
import { nuvemAtual } from '@nuvem/cliente/nuvem'
import { colecaoDoDocumento, idDoCaminho, lugarDaColecao } from '@nuvem/comum/caminhos'
import type { Escrita } from '@nuvem/comum/escrita'
import { dataHoraBrAs } from '../calendario/textos'
import { chavesDoRegistro } from '../chaves/catalogo'
import { alvoDoRegistro } from '../trilha/alvo'
import { ehAuditada, nomeDoTipo } from '../trilha/colecoes'
import { avisarRecusa, recusarPendencia } from './pendencias'

/** O que a pessoa gravou, sem o que o sistema escreve junto; nada, quando foi só isso. */
function registroDaPessoa(escritas: readonly Escrita[]) {
  for (const escrita of escritas) {
    const { ambiente, colecao } = lugarDaColecao(colecaoDoDocumento(escrita.caminho))
    if (ambiente && ehAuditada(colecao, null, 'alteracao'))
      return { colecao, id: idDoCaminho(escrita.caminho), dados: 'dados' in escrita ? escrita.dados : {} }
  }
}

export function rotuloDaRecusa(escritas: readonly Escrita[], criadaEm: number): string | null {
  const registro = registroDaPessoa(escritas)
  if (!registro) return null
  const tipo = nomeDoTipo(registro.colecao)
  const nome = alvoDoRegistro(registro.colecao, registro.dados, '')
  return `${tipo.charAt(0).toUpperCase()}${tipo.slice(1)}${nome && ` "${nome}"`} de ${dataHoraBrAs(criadaEm)}`
}

async function contarRecusa({ escritas, criadaEm, erro }: EscritaRecusada): Promise<void> {
  const registro = registroDaPessoa(escritas)
  const rotulo = rotuloDaRecusa(escritas, criadaEm)
  if (!registro || !rotulo) return
  const aviso = avisarRecusa(erro, rotulo)
  // O servidor só diz que um documento já existia; a pessoa precisa saber de quem é o CPF.
  const { colecao, id, dados } = registro
  const { chavePerdida } = await import('../chaves/reservas')
  const perdida = await chavePerdida(colecao, chavesDoRegistro(colecao, dados), id)
  if (perdida) recusarPendencia(aviso, perdida.message)
}

/** Quem gravou pode ter saído da tela, ou recarregado a página: a recusa que chega tarde só o alcança por aqui. */
export const ouvirRecusasGuardadas = (): (() => void) =>
  nuvemAtual().aoRecusarGuardada(
    recusa => void contarRecusa(recusa).catch(erro => console.warn('[offline] recusa sem detalhe', erro)),
  )
