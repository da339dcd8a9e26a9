import type { OutroRegistro, RegraDaColecao } from '@nuvem/comum/acesso'
import { ehCriacao, naoApaga, naoMudou } from '@nuvem/comum/mudanca'
import type { DadosCrus } from '@nuvem/comum/valores'
import { type Ator, atorPode } from '@/sessao/permissoes/ator'
import { abreOPatrimonio } from '../bens/quemGravaBens'
import type { EventoDoAtivo, OrdemDeManutencao, TipoDeEventoDoAtivo } from '../tipos'

const DA_IDA = ['ativoId', 'patrimonio', 'categoria', 'eventoEnvioId', 'abertaEm', 'abertaPorUid', 'abertaPorNome']

export const cuidaDosConsertos = (quem: Ator): boolean => abreOPatrimonio(quem) && atorPode(quem, 'patrimonioMover')

const aconteceu = (
  outro: OutroRegistro,
  { ativoId }: OrdemDeManutencao,
  eventoId: string | undefined,
  tipo: TipoDeEventoDoAtivo,
): boolean => {
  const evento = outro('ativos_eventos', eventoId) as EventoDoAtivo | null
  return evento?.ativoId === ativoId && evento.tipo === tipo
}

/** Uma ordem nasce da ida do bem, e só se conclui com a volta dele. Fechada, fica como estava. */
export const escreveOrdem: RegraDaColecao<Ator>['escreve'] = (quem, mudanca, outro) => {
  if (!naoApaga(mudanca) || !cuidaDosConsertos(quem)) return false
  const ordem = mudanca.depois as unknown as OrdemDeManutencao
  if (ehCriacao(mudanca))
    return ordem.situacao === 'aberta' && aconteceu(outro, ordem, ordem.eventoEnvioId, 'manutencao-envio')
  if (mudanca.antes?.situacao !== 'aberta' || !naoMudou(mudanca, DA_IDA)) return false
  return ordem.situacao !== 'concluida' || aconteceu(outro, ordem, ordem.eventoRetornoId, 'manutencao-retorno')
}

export const assinaOrdem = ({ uid, nome }: Ator, dados: DadosCrus): DadosCrus => ({
  ...('eventoEnvioId' in dados && { abertaPorUid: uid, abertaPorNome: nome }),
  ...(dados.eventoRetornoId ? { concluidaPorNome: nome } : {}),
})
