import type { OutroRegistro, RegraDaColecao } from '@nuvem/comum/acesso'
import { recusarSe } from '@nuvem/comum/erros'
import { ehCriacao, naoApaga, naoMudou } from '@nuvem/comum/mudanca'
import type { DadosCrus } from '@nuvem/comum/valores'
import { paraISO } from '@/data/calendario/fuso'
import { horaAceita } from '@/data/offline/horaDoAparelho'
import { type Ator, atorPode } from '@/sessao/permissoes/ator'
import { abreOPatrimonio } from '@/sessao/permissoes/direitos'
import type { EventoDoAtivo, OrdemDeManutencao, TipoDeEventoDoAtivo } from '../tipos'

const DA_IDA = ['ativoId', 'patrimonio', 'categoria', 'eventoEnvioId', 'abertaEm', 'abertaPorUid', 'abertaPorNome']

export const cuidaDosConsertos = (quem: Ator): boolean => abreOPatrimonio(quem) && atorPode(quem, 'patrimonioMover')

function oQueAconteceu(
  outro: OutroRegistro,
  { ativoId }: OrdemDeManutencao,
  eventoId: string | undefined,
  tipo: TipoDeEventoDoAtivo,
): EventoDoAtivo | null {
  const evento = outro('ativos_eventos', eventoId) as EventoDoAtivo | null
  return evento?.ativoId === ativoId && evento.tipo === tipo ? evento : null
}

/** Uma ordem nasce da ida do bem, e só se conclui com a volta dele. Fechada, fica como estava. */
export const escreveOrdem: RegraDaColecao<Ator>['escreve'] = (quem, mudanca, outro, procurar = () => []) => {
  if (!naoApaga(mudanca) || !cuidaDosConsertos(quem)) return false
  const ordem = mudanca.depois as unknown as OrdemDeManutencao
  if (!Number.isSafeInteger(ordem.orcamentoCentavos) || ordem.orcamentoCentavos < 0) return false
  const soDesta = (campo: 'eventoEnvioId' | 'eventoRetornoId') =>
    procurar<OrdemDeManutencao>('patrimonio_os', [['ativoId', '==', ordem.ativoId]]).every(
      outra => outra.id === mudanca.id || outra[campo] !== ordem[campo],
    )
  if (ehCriacao(mudanca))
    return (
      ordem.situacao === 'aberta' &&
      !!oQueAconteceu(outro, ordem, ordem.eventoEnvioId, 'manutencao-envio') &&
      soDesta('eventoEnvioId')
    )
  const { situacao: era, eventoBaixaId, eventoRetornoId } = (mudanca.antes ?? {}) as Partial<OrdemDeManutencao>
  const conclui = ordem.situacao === 'concluida'
  if (!naoMudou(mudanca, DA_IDA)) return false
  // A volta de antes da baixa que a cancelou pode chegar depois dela; e a que se escreve de novo, antes de ela se reabrir.
  const reabre = () =>
    era === 'cancelada'
      ? !!eventoBaixaId
      : !!eventoRetornoId && procurar('ativos_eventos', [['estornaEventoId', '==', eventoRetornoId]]).length > 0
  const aindaMuda = era === 'aberta' || (conclui && reabre())
  recusarSe(!aindaMuda && 'Esta ordem já foi concluída, ou cancelada.')
  if (!conclui) return true
  // O que a assistência cobrou é o que a volta custou ao bem, e conta numa ordem só.
  const volta = oQueAconteceu(outro, ordem, ordem.eventoRetornoId, 'manutencao-retorno')
  return !!volta && ordem.cobradoCentavos === (volta.valorCentavos ?? 0) && soDesta('eventoRetornoId')
}

export function assinaOrdem({ uid, nome }: Ator, dados: DadosCrus): DadosCrus {
  const quando = (instante: unknown) => paraISO(horaAceita(instante, new Date()))
  return {
    ...('eventoEnvioId' in dados && { abertaPorUid: uid, abertaPorNome: nome, abertaEm: quando(dados.abertaEm) }),
    ...(dados.eventoRetornoId ? { concluidaPorNome: nome, concluidaEm: quando(dados.concluidaEm) } : {}),
  }
}
