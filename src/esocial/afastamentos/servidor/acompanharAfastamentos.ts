import type { Banco } from '@nuvem/servidor/banco'
import { empresaNoDia } from '@/cadastro/contrato/empresaDeOrigem'
import { FERIAS } from '@/cadastro/esocial/codigosDeAfastamento'
import { estaEmAberto } from '@/cadastro/esocial/situacoes'
import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, type Mes, somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { porQueNaoValeNoDia } from '../../admissao/alteracoes'
import {
  acompanhadaNoVinculo,
  desistirDaExclusao,
  estaParado,
  fichaEmCadaVinculo,
  tentarSozinho,
} from '../../admissao/servidor/porContaPropria'
import { quemEnviaOEsocial } from '../../empregador/convivencia'
import { pedirExclusao } from '../../eventos/servidor/exclusao'
import { type MesaDoEsocial, naMesaDoServidor } from '../../eventos/servidor/mesa'
import { FaltamDados } from '../../eventos/servidor/montarEvento'
import { guardarRascunho, retirarEvento } from '../../eventos/servidor/rascunhos'
import { vesperaDaSaida } from '../../pessoas/desligamento/desligamento'
import type { EventoEsocial } from '../../tipos'
import { type AfastamentoDevido, afastamentosDaPessoa, DIAS_PARA_TRAS } from '../afastamentosDaPessoa'
import { ehDoAfastamento, type InicioDoAfastamento } from '../entradaDoAfastamento'
import { primeiroDiaParaInformar } from '../montarS2230'
import { partesDevidas, rascunhoDoAfastamento } from '../rascunhoDoAfastamento'
import { registrosDaPessoa } from './registrosDaPessoa'

const SUMIU = 'O afastamento foi cancelado, ou deixou de ser devido ao eSocial.'

const SO_A_VOLTA = ['termino'] as const

/** Quem já estava afastado quando a empresa passou a enviar por aqui. As férias vão ao governo já com a volta. */
const voltaDepoisDe = (virada: Mes, { codMotAfast }: InicioDoAfastamento, { dtTermAfast }: { dtTermAfast: Dia }) =>
  codMotAfast !== FERIAS && somarDias(dtTermAfast, 1) >= `${virada}-01`

const ehDele = (evento: EventoEsocial, { id, entrada }: AfastamentoDevido) =>
  ehDoAfastamento(evento, entrada.origem, id)

/** Deixa os S-2230 da pessoa como os atestados, as férias e as escalas zeradas dela estão agora. */
export async function acompanharAfastamentos(banco: Banco, orgId: string, funcionarioId: string): Promise<void> {
  const passo = () => naMesaDoServidor(banco, orgId, mesa => acompanharEmCadaVinculo(mesa, funcionarioId))
  // Uma transação não vê o que gravou: a exclusão do aceito só se pede com a correção dele já fora do caminho.
  if (await passo()) await passo()
}

/** Diz se retirou algum evento que estava parado. */
export async function acompanharEmCadaVinculo(mesa: MesaDoEsocial, funcionarioId: string): Promise<boolean> {
  const ficha = await mesa.ler<Funcionario>('funcionarios', funcionarioId)
  if (!ficha) return false
  let retirou = false
  for (const noVinculo of await fichaEmCadaVinculo(mesa, ficha))
    retirou = (await acompanharNoVinculo(mesa, noVinculo, ficha)) || retirou
  return retirou
}

/** Nas empresas de onde a pessoa se transferiu, só o que acabou antes disso: o que passa desse dia não é só delas. */
async function acompanharNoVinculo(mesa: MesaDoEsocial, noVinculo: Funcionario, deHoje: Funcionario): Promise<boolean> {
  const pessoa = await acompanhadaNoVinculo(mesa, noVinculo)
  if (!pessoa?.admitida) return false
  const { ficha, empresa, ambiente, eventos } = pessoa
  const doEmpregador = await mesa.doEmpregador(empresa.id)
  const devidos = afastamentosDaPessoa(await registrosDaPessoa(mesa, ficha, empresa.id)).filter(
    ({ entrada: { inicio } }) =>
      doEmpregador.includes(empresaNoDia(deHoje, inicio.dtIniAfast) ?? '') &&
      inicio.dtIniAfast <= (ficha.desligamentoEm || '9999'),
  )
  const cabe = ({ entrada: { fim } }: AfastamentoDevido) =>
    ficha === deHoje || (!!fim && fim.dtTermAfast <= ficha.desligamentoEm!)
  const virada = (ambiente === 'producao' && quemEnviaOEsocial(empresa.esocial).desde) || ''
  // O desligamento espera por essa volta, e pode ir antes do dia dele.
  const vespera = vesperaDaSaida(ficha)
  const jaSeDiz = ({ dtTermAfast }: { dtTermAfast: Dia }) => dtTermAfast <= hoje() || dtTermAfast === vespera
  const nasceSozinho = ({ entrada: { inicio, fim } }: AfastamentoDevido) =>
    (inicio.dtIniAfast >= virada || (!!fim && jaSeDiz(fim) && voltaDepoisDe(virada, inicio, fim))) &&
    !porQueNaoValeNoDia(ficha, inicio.dtIniAfast) &&
    (!fim || fim.dtTermAfast >= somarDias(hoje(), -DIAS_PARA_TRAS)) &&
    (inicio.codMotAfast !== FERIAS || primeiroDiaParaInformar(inicio) <= hoje())
  // O governo tem o começo por outro sistema, e a volta só se lhe diz depois de chegar.
  const temVolta = ({ entrada: { inicio, fim } }: AfastamentoDevido) =>
    !!fim && (inicio.dtIniAfast >= virada || jaSeDiz(fim))

  const exclusoes = eventos.filter(({ codigo }) => codigo === 'S-3000')
  const excluidosPor = (quais: EventoEsocial[]) => quais.map(({ referencia }) => referencia?.eventoExcluidoId ?? '')
  const deSaida = excluidosPor(exclusoes.filter(um => estaEmAberto(um) && !estaParado(um)))
  const sumidos = excluidosPor(exclusoes.filter(({ motivo }) => motivo === SUMIU))

  for (const devido of devidos.filter(cabe)) {
    const dele = eventos.filter(evento => ehDele(evento, devido))
    // Só a resposta do governo dirá se ele ainda tem o que se mandou excluir.
    if (dele.some(({ id }) => deSaida.includes(id)) || (!dele.length && !nasceSozinho(devido))) continue
    const partes =
      dele.length || devido.entrada.inicio.dtIniAfast >= virada ? partesDevidas(devido, eventos) : SO_A_VOLTA
    for (const parte of partes) {
      if (parte === 'termino' && !temVolta(devido)) continue
      const rascunho = rascunhoDoAfastamento(ficha, devido, parte)
      const resultado = await tentarSozinho(mesa, guardarRascunho(mesa, 'S-2230', empresa.id, rascunho, sumidos))
      if (!(resultado instanceof FaltamDados)) continue
      const velho = dele.find(um => um.chave === resultado.evento.chave && um.situacao === 'rascunho')
      if (velho && estaParado(velho))
        await retirarEvento(mesa, velho, 'cancelado', 'O afastamento mudou, e assim não se monta.')
    }
  }

  let retirou = false
  for (const evento of eventos) {
    if (evento.codigo !== 'S-2230' || !evento.referencia?.fato || evento.origem?.tipo === 'central') continue
    const devido = devidos.find(um => ehDele(evento, um) && (evento.entrada?.inicio || temVolta(um)))
    if (devido && (cabe(devido) || !estaParado(evento)))
      await desistirDaExclusao(mesa, evento, eventos, SUMIU, 'O afastamento voltou a valer.')
    else if (estaParado(evento)) {
      await retirarEvento(mesa, evento, 'cancelado', SUMIU)
      retirou = true
    } else if (evento.situacao === 'aceito') await tentarSozinho(mesa, pedirExclusao(mesa, evento, { motivo: SUMIU }))
  }
  return retirou
}
