import type { Mesa } from '../../eventos/servidor/mesa'
import { gerarRascunho, retirarEvento } from '../../eventos/servidor/rascunhos'
import { estaEmAberto } from '../../eventos/situacoes'
import { RecusaDoEsocial } from '../../pendencia'
import type { EventoEsocial } from '../../tipos'

async function refazerLinha(mesa: Mesa, empresaId: string, versoes: readonly EventoEsocial[]): Promise<void> {
  const { codigo, referencia = {} } = versoes[0]!
  const guardado = await gerarRascunho(mesa, { codigo, empresaId, referencia }).catch(erro => {
    if (erro instanceof RecusaDoEsocial) return null
    throw erro
  })
  // O cadastro ficou incompleto, ou mudou de validade: o rascunho antigo já não diz o que ele diz.
  for (const antigo of versoes)
    if (antigo.situacao === 'rascunho' && antigo.chave !== guardado?.evento.chave)
      await retirarEvento(mesa, antigo, 'cancelado', 'O cadastro da empresa mudou.')
}

/** Mantém em dia as tabelas que alguém já gerou; a primeira vez é sempre pedida por uma pessoa. */
export async function acompanharEmpresa(mesa: Mesa, empresaId: string): Promise<void> {
  const ambiente = await mesa.ambiente(empresaId)
  if (ambiente === 'desligado') return
  const porLinha = new Map<string, EventoEsocial[]>()
  for (const codigo of ['S-1000', 'S-1005', 'S-1020'])
    for (const evento of await mesa.eventos(['empresaId', '==', empresaId], ['codigo', '==', codigo])) {
      if (evento.ambiente !== ambiente || !(estaEmAberto(evento) || evento.situacao === 'aceito')) continue
      const linha = `${codigo} ${evento.referencia?.codLotacao ?? ''}`
      porLinha.set(linha, [...(porLinha.get(linha) ?? []), evento])
    }
  for (const versoes of porLinha.values()) await refazerLinha(mesa, empresaId, versoes)
}
