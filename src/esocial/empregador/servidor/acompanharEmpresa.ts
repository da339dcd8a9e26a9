import type { Mesa } from '../../eventos/servidor/mesa'
import { gerarRascunho, retirarEvento } from '../../eventos/servidor/rascunhos'
import { estaDePe, SITUACOES_PARADAS } from '../../eventos/situacoes'
import { RecusaDoEsocial } from '../../pendencia'
import type { EventoEsocial } from '../../tipos'
import { TABELAS_DA_EMPRESA } from '../dadosDaEmpresa'

const MUDOU = 'O cadastro da empresa mudou.'

async function refazerLinha(mesa: Mesa, empresaId: string, versoes: readonly EventoEsocial[]): Promise<void> {
  const { codigo, referencia = {} } = versoes[0]!
  const guardado = await gerarRascunho(mesa, { codigo, empresaId, referencia }).catch(erro => {
    if (erro instanceof RecusaDoEsocial) return null
    throw erro
  })
  if (!guardado) {
    // O cadastro ficou incompleto. Quem esperava pelo rascunho continua esperando: sem a tabela, seria recusado.
    for (const { id, situacao } of versoes)
      if (situacao === 'rascunho') mesa.mudarEvento(id, { situacao: 'cancelado', motivo: MUDOU })
    return
  }
  const { evento } = guardado
  // Com outro início de validade, o que ainda não saiu com o antigo não sai mais.
  for (const antigo of versoes)
    if (antigo.chave !== evento.chave && SITUACOES_PARADAS.includes(antigo.situacao)) {
      const fim = antigo.situacao === 'rejeitado' ? 'descartado' : 'cancelado'
      await retirarEvento(mesa, antigo, fim, MUDOU, estaDePe(evento) ? evento.id : undefined)
    }
}

/** Mantém em dia as tabelas que alguém já gerou; a primeira vez é sempre pedida por uma pessoa. */
export async function acompanharEmpresa(mesa: Mesa, empresaId: string): Promise<void> {
  const ambiente = await mesa.ambiente(empresaId)
  if (ambiente === 'desligado') return
  const porLinha = new Map<string, EventoEsocial[]>()
  for (const codigo of TABELAS_DA_EMPRESA)
    for (const evento of await mesa.eventos(['empresaId', '==', empresaId], ['codigo', '==', codigo])) {
      if (evento.ambiente !== ambiente || !estaDePe(evento)) continue
      const linha = `${codigo} ${evento.referencia?.codLotacao ?? ''}`
      porLinha.set(linha, [...(porLinha.get(linha) ?? []), evento])
    }
  for (const versoes of porLinha.values()) await refazerLinha(mesa, empresaId, versoes)
}
