import { doCatalogo } from '@/cadastro/esocial/catalogoDeEventos'
import { estaDePe, estaEmAberto, temDiaMarcado } from '@/cadastro/esocial/situacoes'
import { agruparPor } from '@/data/empresa/agruparPor'
import { compararTexto } from '@/data/texto/basico'
import { type EntradaDoAfastamento, terminoInformado } from '../../afastamentos/entradaDoAfastamento'
import { saiSoDepoisDaVolta } from '../../pessoas/desligamento/desligamento'
import { fatoDeUmEvento } from '../../prazos/fatoDeUmEvento'
import type { AmbienteDoEvento, EventoEsocial, SituacaoDoEventoEsocial } from '../../tipos'
import type { MesaDoEsocial } from './mesa'

/** Os que só vão depois de o governo excluir, ou corrigir, o que os impede. */
export const ESPERAM_CORRECOES: readonly string[] = ['S-2299', 'S-2230']

const JA_ACEITOS: readonly (SituacaoDoEventoEsocial | undefined)[] = ['aceito', 'substituido']

const ehAPrimeiraVez = (evento: EventoEsocial) =>
  estaEmAberto(evento) && !evento.substitui && evento.operacao !== 'alteracao' && evento.operacao !== 'exclusao'

const noAmbiente =
  (mesa: MesaDoEsocial, ambiente: AmbienteDoEvento | undefined) =>
  (empresaId: string, codigo: string, conta: (evento: EventoEsocial) => boolean) =>
    mesa.lembrar(`anteriores ${ambiente} ${empresaId} ${codigo}`, async () =>
      (await mesa.eventos(['empresaId', '==', empresaId], ['codigo', '==', codigo])).filter(
        evento => evento.ambiente === ambiente && conta(evento),
      ),
    )

const inicioDaLinha = ({ entrada }: EventoEsocial) => String(entrada?.iniValid ?? '')

/**
 * Da tabela que o governo ainda não tem, a primeira linha. Uma mudança com data abre outra: por essa só espera a folha dos meses em
 * que já vale, porque é com ela que o governo calcula.
 */
function linhasPorEsperar(linhas: readonly EventoEsocial[], { codigo, competencia = '' }: EventoEsocial<object>) {
  const jaTem = linhas.some(({ situacao, operacao }) => situacao === 'aceito' && operacao !== 'exclusao')
  // A de um mês que ainda não chegou nunca é a primeira: antes dela há outra, que o governo tem por outro meio.
  const [primeira] = linhas
    .filter(linha => !jaTem && !temDiaMarcado(linha))
    .sort((a, b) => compararTexto(inicioDaLinha(a), inicioDaLinha(b)))
  const mesDaFolha = doCatalogo(codigo)?.grupo === 3 ? competencia.padEnd(7, '-12') : ''
  return linhas.filter(linha => ehAPrimeiraVez(linha) && (linha === primeira || inicioDaLinha(linha) <= mesDaFolha))
}

/** O que é do contrato de antes não espera pela readmissão. */
function vemDepoisDe(admissao: EventoEsocial, evento: EventoEsocial<object>): boolean {
  const chegada = fatoDeUmEvento(admissao).dia ?? ''
  const { dia, competencia } = fatoDeUmEvento(evento)
  return dia ? dia >= chegada : !competencia || competencia >= chegada.slice(0, 7)
}

type Afastamento = EventoEsocial<Partial<EntradaDoAfastamento>>

const afastamentosDePe = (doVinculo: readonly EventoEsocial[]) =>
  doVinculo.filter(um => um.codigo === 'S-2230' && estaDePe(um)) as Afastamento[]

/**
 * O governo recusa a saída de quem ainda tem lá, nesse vínculo, uma mudança de contrato, ou um afastamento, de depois dela; e, por
 * alguns motivos, também a de quem nesse dia está afastado.
 */
function impedeASaida(saida: EventoEsocial<object>, doVinculo: readonly EventoEsocial[]) {
  const { dia, mtvDeslig } = fatoDeUmEvento(saida)
  const ultimoDia = dia || '9999'
  const afastamentos = saiSoDepoisDaVolta(mtvDeslig) ? afastamentosDePe(doVinculo) : []
  const semVolta = afastamentos.filter(um => (terminoInformado(um, afastamentos) ?? '9999') >= ultimoDia)
  return (evento: EventoEsocial) =>
    semVolta.some(({ id }) => id === evento.id) ||
    (['S-2206', 'S-2230'].includes(evento.codigo) && (fatoDeUmEvento(evento).dia ?? '') > ultimoDia)
}

/** Nem recebe um afastamento em dias de outro que ainda lá tem: o atestado que passou ao INSS, por exemplo. */
function impedeOAfastamento({ entrada }: Afastamento, doVinculo: readonly EventoEsocial[]) {
  const { inicio, fim } = entrada ?? {}
  const afastamentos = afastamentosDePe(doVinculo)
  const queImpedem = afastamentos.filter(outro => {
    const de = outro.entrada?.inicio?.dtIniAfast
    const ate = terminoInformado(outro, afastamentos) ?? '9999'
    return !!inicio && !!de && de <= (fim?.dtTermAfast ?? '9999') && ate >= inicio.dtIniAfast
  })
  return ({ id }: EventoEsocial) => queImpedem.some(outro => outro.id === id)
}

/** O que ainda se vai dizer dos afastamentos de quem só pode sair depois de voltar: entre isso pode estar a volta. */
function afastamentosQueEspera(saida: EventoEsocial<object>) {
  const { dia, mtvDeslig } = fatoDeUmEvento(saida)
  return (
    saiSoDepoisDaVolta(mtvDeslig) &&
    ((um: EventoEsocial) => um.codigo === 'S-2230' && estaEmAberto(um) && (fatoDeUmEvento(um).dia ?? '') <= (dia ?? ''))
  )
}

/** As exclusões e os afastamentos em aberto sem os quais o governo recusaria este evento. */
export async function correcoesQueEspera(mesa: MesaDoEsocial, evento: EventoEsocial<object>): Promise<string[]> {
  const { codigo, ambiente, empresaId, referencia } = evento
  if (!ESPERAM_CORRECOES.includes(codigo)) return []
  const doEmpregador = await mesa.doEmpregador(empresaId)
  const doVinculo = (um: EventoEsocial) =>
    um.ambiente === ambiente &&
    doEmpregador.includes(um.empresaId ?? '') &&
    um.referencia?.funcionarioId === referencia?.funcionarioId &&
    um.referencia?.matricula === referencia?.matricula
  const lerOs = noAmbiente(mesa, ambiente)
  const exclusoes: EventoEsocial[] = []
  for (const uma of doEmpregador) exclusoes.push(...(await lerOs(uma, 'S-3000', estaEmAberto)).filter(doVinculo))
  const espera = afastamentosQueEspera(evento)
  // Quase ninguém as tem: nas férias coletivas, não se lê a história de cada um.
  if (!exclusoes.length && !espera) return []
  const dela = (await mesa.eventos(['referencia.funcionarioId', '==', referencia?.funcionarioId])).filter(doVinculo)
  const impede = codigo === 'S-2299' ? impedeASaida(evento, dela) : impedeOAfastamento(evento, dela)
  const queImpedem = exclusoes.filter(exclusao =>
    dela.some(um => um.id === exclusao.referencia?.eventoExcluidoId && impede(um)),
  )
  return [...queImpedem, ...(espera ? dela.filter(espera) : [])].map(({ id }) => id)
}

/** O que todo evento espera sem que ninguém o diga: o empregador, o estabelecimento, a lotação e a admissão da pessoa. */
async function anterioresDeSempre(mesa: MesaDoEsocial, evento: EventoEsocial<object>): Promise<string[]> {
  const { codigo, empresaId, ambiente, referencia } = evento
  if (codigo === 'S-1000' || codigo === 'S-3000') return []
  const { id, esocial } = await mesa.empresa(empresaId!)
  const lerOs = noAmbiente(mesa, ambiente)
  const tabelas = [await lerOs(esocial?.filialDe || id, 'S-1000', estaDePe)]
  if (doCatalogo(codigo)?.grupo !== 1) {
    const lotacoes = agruparPor(await lerOs(id, 'S-1020', estaDePe), lotacao => lotacao.referencia?.codLotacao)
    tabelas.push(await lerOs(id, 'S-1005', estaDePe), ...lotacoes.values())
  }
  const anteriores = tabelas.flatMap(linhas => linhasPorEsperar(linhas, evento))
  if (referencia?.funcionarioId && ['S-2205', 'S-2206', 'S-2230', 'S-2299', 'S-1200'].includes(codigo)) {
    for (const uma of await mesa.doEmpregador(id))
      anteriores.push(
        ...(await lerOs(uma, 'S-2200', ehAPrimeiraVez)).filter(
          admissao => admissao.referencia?.funcionarioId === referencia.funcionarioId && vemDepoisDe(admissao, evento),
        ),
      )
  }
  return [...anteriores.map(anterior => anterior.id), ...(await correcoesQueEspera(mesa, evento))]
}

/** Uma admissão se descarta porque o governo já a tem por outro meio: quem a esperava não espera mais. */
const naoSeEspera = (evento: EventoEsocial | null): boolean =>
  JA_ACEITOS.includes(evento?.situacao) || (evento?.codigo === 'S-2200' && evento.situacao === 'descartado')

export async function dependenciasAceitas(mesa: MesaDoEsocial, ids: readonly string[]): Promise<boolean> {
  for (const id of ids) if (!naoSeEspera(await mesa.evento(id))) return false
  return true
}

/** Onde fica o evento que alguém mandou seguir. */
export async function entradaNaFila(
  mesa: MesaDoEsocial,
  evento: EventoEsocial<object>,
): Promise<Pick<EventoEsocial, 'situacao' | 'dependeDe'>> {
  const dependeDe = [...new Set([...(evento.dependeDe ?? []), ...(await anterioresDeSempre(mesa, evento))])]
  return { dependeDe, situacao: (await dependenciasAceitas(mesa, dependeDe)) ? 'na_fila' : 'aguardando_dependencia' }
}

/** Quem esperava por `antigo` passa a esperar por `novo`; sem ele, por mais ninguém. Com `codigos`, só os desses códigos. */
export async function trocarDependencia(
  mesa: MesaDoEsocial,
  antigo: string,
  novo?: string,
  codigos?: readonly string[],
): Promise<void> {
  for (const { id, dependeDe = [] } of (await mesa.eventos(['dependeDe', 'array-contains', antigo])).filter(
    um => estaEmAberto(um) && (!codigos || codigos.includes(um.codigo)),
  )) {
    // A transação não vê o que gravou: sem lembrar, a segunda troca desfaria a primeira.
    const esperados = await mesa.lembrar(`dependências ${id}`, async () => new Set(dependeDe))
    esperados.delete(antigo)
    if (novo) esperados.add(novo)
    mesa.mudarEvento(id, { dependeDe: [...esperados] })
  }
}
