import type { Empresa } from '@/cadastro/tipos'
import type { MesaDoEsocial } from '../../eventos/servidor/mesa'
import { chaveDaCorrente, guardarRascunho, retirarEvento } from '../../eventos/servidor/rascunhos'
import { type Rascunho, tipoDoCodigo } from '../../eventos/servidor/tipoDeEvento'
import { estaDePe, SITUACOES_PARADAS } from '../../eventos/situacoes'
import { RecusaDoEsocial } from '../../pendencia'
import type { EventoEsocial } from '../../tipos'
import { inicioDaValidade, TABELAS_DA_EMPRESA } from '../dadosDaEmpresa'
import { viradasDaEmpresa } from '../trechosDaEmpresa'

const MUDOU = 'O cadastro da empresa mudou.'

const seNaoForRecusa = (erro: unknown): null => {
  if (erro instanceof RecusaDoEsocial) return null
  throw erro
}

/** As linhas que o governo deve ter: a de antes de uma mudança com data continua valendo até a véspera. */
async function linhasDaTabela(mesa: MesaDoEsocial, empresa: Empresa, versoes: readonly EventoEsocial[]) {
  const { codigo, referencia = {} } = versoes[0]!
  const ambiente = await mesa.ambienteLigado(empresa.id)
  const { preparar } = await tipoDoCodigo(codigo)
  const linhas = new Map<string, Rascunho>()
  const informadas = versoes.map(({ entrada }) => String(entrada?.iniValid ?? ''))
  for (const desde of [inicioDaValidade(empresa) ?? '', ...viradasDaEmpresa(empresa), ...informadas]) {
    const rascunho = await preparar!({ empresa, ambiente, referencia, desde }, mesa)
    linhas.set(chaveDaCorrente(codigo, ambiente, empresa.id, rascunho.fato), rascunho)
  }
  return linhas
}

async function refazerTabela(mesa: MesaDoEsocial, empresa: Empresa, versoes: readonly EventoEsocial[]): Promise<void> {
  const { codigo } = versoes[0]!
  const linhas = await linhasDaTabela(mesa, empresa, versoes).catch(seNaoForRecusa)
  const feitos = new Map<string | undefined, EventoEsocial<object> | null>()
  for (const [chave, rascunho] of linhas ?? []) {
    const guardado = await guardarRascunho(mesa, codigo, empresa.id, rascunho).catch(seNaoForRecusa)
    feitos.set(chave, guardado?.evento ?? null)
  }
  const completos = [...feitos.values()].filter(evento => evento !== null)
  for (const antigo of versoes) {
    const feito = feitos.get(antigo.chave)
    if (feito) continue
    // Com outro início de validade, o que ainda não saiu com o antigo não sai mais.
    if (feito === undefined && completos.length) {
      if (!SITUACOES_PARADAS.includes(antigo.situacao)) continue
      const fim = antigo.situacao === 'rejeitado' ? 'descartado' : 'cancelado'
      await retirarEvento(mesa, antigo, fim, MUDOU, completos.find(estaDePe)?.id)
    }
    // O cadastro ficou incompleto. Quem esperava pelo rascunho continua esperando: sem a tabela, seria recusado.
    else if (antigo.situacao === 'rascunho') mesa.mudarEvento(antigo.id, { situacao: 'cancelado', motivo: MUDOU })
  }
}

/** Mantém em dia as tabelas que alguém já gerou; a primeira vez é sempre pedida por uma pessoa. */
export async function acompanharEmpresa(mesa: MesaDoEsocial, empresaId: string): Promise<void> {
  const ambiente = await mesa.ambiente(empresaId)
  if (ambiente === 'desligado') return
  const porLinha = new Map<string, EventoEsocial[]>()
  for (const codigo of TABELAS_DA_EMPRESA)
    for (const evento of await mesa.eventos(['empresaId', '==', empresaId], ['codigo', '==', codigo])) {
      if (evento.ambiente !== ambiente || !estaDePe(evento)) continue
      const linha = `${codigo} ${evento.referencia?.codLotacao ?? ''}`
      porLinha.set(linha, [...(porLinha.get(linha) ?? []), evento])
    }
  const empresa = await mesa.empresa(empresaId)
  for (const versoes of porLinha.values()) await refazerTabela(mesa, empresa, versoes)
}
