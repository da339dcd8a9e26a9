import type { Funcionario } from '@/cadastro/tipos'
import { ehDiaIso, somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { porQueNaoValeNoDia } from '../../admissao/alteracoes'
import { fichaNoVinculoDe } from '../../admissao/contrato'
import {
  acompanhadaNoVinculo,
  desistirDaExclusao,
  estaParado,
  semRecusar,
} from '../../admissao/servidor/porContaPropria'
import { quemEnviaOEsocial } from '../../empregador/convivencia'
import { pedirExclusao } from '../../eventos/servidor/exclusao'
import type { Mesa } from '../../eventos/servidor/mesa'
import { guardarRascunho, retirarEvento } from '../../eventos/servidor/rascunhos'
import type { EventoEsocial } from '../../tipos'
import { type AfastamentoDevido, afastamentosDaPessoa } from '../afastamentosDaPessoa'
import { FERIAS } from '../codigosDeAfastamento'
import { ehDoAfastamento } from '../entradaDoAfastamento'
import { primeiroDiaParaInformar } from '../montarS2230'
import { partesDevidas, rascunhoDoAfastamento } from '../rascunhoDoAfastamento'
import { registrosDaPessoa } from './registrosDaPessoa'

/** Cabe uma série inteira da mesma doença. O que acabou antes disso pode ter ido por outro meio: alguém o pede. */
const DIAS_PARA_TRAS = 90

const SUMIU = 'O afastamento foi cancelado, ou deixou de ser devido ao eSocial.'

const ehDele = (evento: EventoEsocial, { id, entrada }: AfastamentoDevido) =>
  ehDoAfastamento(evento, entrada.origem, id)

/** Deixa os S-2230 da pessoa como os atestados, as férias e as escalas zeradas dela estão agora. */
export async function acompanharAfastamentos(mesa: Mesa, funcionarioId: string): Promise<void> {
  const ficha = await mesa.ler<Funcionario>('funcionarios', funcionarioId)
  if (!ficha) return
  await acompanharNoVinculo(mesa, ficha)
  const chegada = ficha.transferenciaId && ficha.esocial?.transferencia?.dtTransf
  if (ehDiaIso(chegada)) await entregarNaOrigem(mesa, fichaNoVinculoDe(ficha, somarDias(chegada, -1)))
}

/** O atestado de antes da transferência que só depois dela chegou. */
async function entregarNaOrigem(mesa: Mesa, naOrigem: Funcionario): Promise<void> {
  const pessoa = await acompanhadaNoVinculo(mesa, naOrigem)
  if (!pessoa?.admitida) return
  const { ficha, empresa, eventos } = pessoa
  for (const devido of afastamentosDaPessoa(await registrosDaPessoa(mesa, ficha, empresa.id))) {
    const { inicio, fim } = devido.entrada
    const cabe = !!fim && [inicio.dtIniAfast, fim.dtTermAfast].every(dia => !porQueNaoValeNoDia(ficha, dia))
    if (cabe && fim.dtTermAfast >= somarDias(hoje(), -DIAS_PARA_TRAS) && !eventos.some(um => ehDele(um, devido)))
      await semRecusar(guardarRascunho(mesa, 'S-2230', empresa.id, rascunhoDoAfastamento(ficha, devido)))
  }
}

async function acompanharNoVinculo(mesa: Mesa, atual: Funcionario): Promise<void> {
  const pessoa = await acompanhadaNoVinculo(mesa, atual)
  if (!pessoa?.admitida) return
  const { ficha, empresa, ambiente, eventos } = pessoa
  const devidos = afastamentosDaPessoa(await registrosDaPessoa(mesa, ficha, empresa.id))
  const virada = (ambiente === 'producao' && quemEnviaOEsocial(empresa.esocial).desde) || ''
  const nasceSozinho = ({ entrada: { inicio, fim } }: AfastamentoDevido) =>
    inicio.dtIniAfast >= virada &&
    !porQueNaoValeNoDia(ficha, inicio.dtIniAfast) &&
    (!fim || fim.dtTermAfast >= somarDias(hoje(), -DIAS_PARA_TRAS)) &&
    (inicio.codMotAfast !== FERIAS || primeiroDiaParaInformar(inicio) <= hoje())

  for (const devido of devidos)
    if (nasceSozinho(devido) || eventos.some(evento => ehDele(evento, devido)))
      for (const parte of partesDevidas(devido, eventos))
        await semRecusar(guardarRascunho(mesa, 'S-2230', empresa.id, rascunhoDoAfastamento(ficha, devido, parte)))

  for (const evento of eventos) {
    if (evento.codigo !== 'S-2230' || !evento.referencia?.fato || evento.origem?.tipo === 'central') continue
    const aindaVale = devidos.some(devido => ehDele(evento, devido) && (evento.entrada?.inicio || devido.entrada.fim))
    if (aindaVale) await desistirDaExclusao(mesa, evento, eventos, SUMIU, 'O afastamento voltou a valer.')
    else if (estaParado(evento)) await retirarEvento(mesa, evento, 'cancelado', SUMIU)
    else if (evento.situacao === 'aceito') await semRecusar(pedirExclusao(mesa, evento, { motivo: SUMIU }))
  }
}
