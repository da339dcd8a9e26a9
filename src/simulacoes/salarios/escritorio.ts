import { novoId } from '@nuvem/comum/caminhos'
import {
  afastamentosParaOInss,
  afastamentosPorResponder,
  lancamentoDaPassagem,
} from '@/afastamentos/afastamentosParaOInss'
import type { Ocorrencia } from '@/afastamentos/tipos'
import { autorDaMudanca } from '@/cadastro/contrato/autorDaMudanca'
import { registrarMudancaDeContrato } from '@/cadastro/contrato/registrarMudanca'
import { gravarPartes } from '@/cadastro/ficha/salvarFicha'
import { estaDesligada } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { convencao, ligadas, versoes } from '@/convencoes/regua/paraTestes'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { diaNoFuso, hoje } from '@/data/calendario/fuso'
import { agruparPor } from '@/data/empresa/agruparPor'
import { juntarAusenciaEDetalhe, mudarDiasDeAusencia } from '@/data/gravacao/ausencias'
import { setItem } from '@/data/gravacao/itens'
import type { Ausencia as Ausente } from '@/escalas/jornada/ausenciasPorDia'
import { criarLotacao } from '@/escalas/lotar/gravarLotacao'
import type { EscalaZerada } from '@/escalas/tipos'
import { lancarEscalaZerada } from '@/escalas/zerar/lancarEscalaZerada'
import { alterarEscala, cobrir, daPessoa, digitarASaida, lancarAusencia, lerExcecoes, lerFicha } from '../escalaEPonto'
import { MUNDO } from '../mundos'
import { type Vida as Simulada, saltarPara } from '../paraTestes'
import { type Ausencia, CARGOS, CICLOS, ehPlantao, naData, ondeFica, POSTOS, type Turno, type Vida } from './mundo'

/* Quem registra o que acontece, no dia em que o sabe, por onde as telas o gravam: só com o que elas dizem e propõem. */

export const EMPRESA = 'e1'

/** As da noite e da manhã que mexem no que se paga. */
export const ROTINAS_DO_DP = ['situacaoDaManha', 'concluirSaidas', 'horasDepoisDasFerias']

export type Casa = Simulada['casa']

const batidasDe = ({ id: funcionarioId, turnos }: Vida) =>
  turnos.flatMap(({ dia, postoId, entrada, almoco, saida, esqueceuASaida, chega }) => {
    const marcas = {
      Entrada: entrada,
      ...(almoco && { 'Saída Almoço': almoco[0], 'Retorno Almoço': almoco[1] }),
      ...(!esqueceuASaida && { Saída: saida }),
    }
    return Object.entries(marcas).map(([tipo, ms]) => ({
      id: `${funcionarioId}-${dia}-${tipo.replace(' ', '')}`,
      chega: chega ?? diaNoFuso(ms)!,
      batida: { funcionarioId, postoId: ondeFica(postoId), tipo, data: new Date(ms).toISOString(), metodo: 'facial' },
    }))
  })

const jornadaDe = (vida: Vida, dia: Dia) => {
  const { tipoJornada, horaEntrada, horaSaida } = naData(vida.posto, dia)
  const plantao = CICLOS[tipoJornada] && { diaBase: vida.diaBase }
  return { tipoJornada, horaEntrada, horaSaida, intervaloMin: 60, ...plantao }
}

/** O que mais a ficha de cada um diz, para quem precisa de mais do que se paga. */
type RestoDaFicha = (vida: Vida) => Partial<Funcionario>

/** O que só se grava com os meses já pagos reabertos. */
export type ComOsMesesReabertos = (desde: Dia, gravar: () => Promise<unknown>) => Promise<void>

export function criarAtos(casa: Casa, restoDaFicha: RestoDaFicha, comOsMesesReabertos: ComOsMesesReabertos) {
  const { servidor } = casa

  /** A ficha e a lotação de quem entra; de quem já estava na empresa, também de que ano são as férias por tirar. */
  async function admitir(vida: Vida) {
    const { id, admissao, salario, posto, periculosidade, feriasDesde } = vida
    const noComeco = naData(posto, admissao)
    const postoId = ondeFica(noComeco.id)
    await setItem('funcionarios', id, {
      ...{ nome: id, matricula: id, status: 'Ativo', empresaId: EMPRESA, cargo: vida.cargo },
      ...{ vinculo: 'CLT - Prazo Indeterminado', admissao, pontoDesde: [hoje(), admissao].sort()[1] },
      ...{ salarioCentavos: salario[0]!.valor, adicionalPericulosidade: periculosidade[0]!.valor },
      ...(ehPlantao(noComeco) && { almocoAutomatico: true }),
      ...(admissao < hoje() && { feriasEmAbertoDesde: feriasDesde, diasDeFeriasEmAberto: 30 }),
      ...restoDaFicha(vida),
    })
    const lotacao = { funcionarioId: id, funcionarioNome: id, postoId, postoNome: postoId, status: 'Ativo' as const }
    await criarLotacao({ ...lotacao, ...jornadaDe(vida, admissao) }, [])
  }

  /** A aba Contrato, com a data de que a mudança vale. */
  async function mudarContrato(id: string, desde: Dia, campos: Partial<Funcionario>, acordo?: true) {
    const aoAbrir = await lerFicha(casa, id)
    const { salarioCentavos, cargo } = campos
    // De quem já saiu, nenhuma mudança pode ser posterior à saída.
    const semEfeitoAtras = estaDesligada(aoAbrir) || desde >= hoje()
    const quando = acordo
      ? { motivo: 'dissidio', aPartirDe: semEfeitoAtras ? desde : hoje(), dtEf: semEfeitoAtras ? null : desde }
      : { motivo: cargo ? 'promocao' : 'aumento', aPartirDe: desde }
    const pedido = { ...quando, novo: { salarioCentavos, cargo } }
    const mudanca =
      salarioCentavos || cargo ? registrarMudancaDeContrato(aoAbrir, pedido, autorDaMudanca(), hoje()) : null
    if (mudanca && !mudanca.ok) throw new Error(`${id}: ${mudanca.erro}`)
    const ficha = { ...campos, ...(mudanca && { vigenciasContratuais: mudanca.lista }) }
    const partes = { lotacao: null, foto: null }
    const { falhas } = await gravarPartes({ id, aoAbrir, ficha, desde: { contrato: desde }, ...partes })
    if (falhas.length) throw new Error(`${id}: ${JSON.stringify(falhas)}`)
  }

  async function transferir(vida: Vida, aPartirDe: Dia) {
    const [pessoa, posto] = [await lerFicha(casa, vida.id), naData(vida.posto, aPartirDe)]
    const mudanca = { ...jornadaDe(vida, aPartirDe), postoId: ondeFica(posto.id) }
    await comOsMesesReabertos(aPartirDe, () => alterarEscala(casa, vida.id, mudanca, aPartirDe))
    const almocoAutomatico = ehPlantao(posto)
    if (almocoAutomatico !== !!pessoa.almocoAutomatico) await mudarContrato(vida.id, aPartirDe, { almocoAutomatico })
  }

  async function guardarAtestado({ id: funcionarioId }: Vida, { de, ate }: Ausencia) {
    await lancarAusencia(funcionarioId, 'atestado', de, ate)
    await servidor.gatilhos.esperar()
  }

  async function lancarAtestado(vida: Vida, fora: Ausencia) {
    await guardarAtestado(vida, fora)
    await passarAoInss(vida)
  }

  /** O que a aba Ausências pergunta e propõe de quem passa dos dias da empresa. */
  async function passarAoInss({ id, ausencias: papeis }: Vida) {
    const lerDela = async () => {
      const [fatos, detalhes, periodos] = await Promise.all([
        daPessoa<Ocorrencia>(casa, 'ocorrencias', id),
        daPessoa<Ocorrencia>(casa, 'ocorrencias_detalhe', id),
        daPessoa<EscalaZerada>(casa, 'escalas_zeradas', id),
      ])
      return { ausencias: juntarAusenciaEDetalhe(fatos, detalhes) as Ausente[], periodos }
    }
    const doencaDe = (dia: Dia) => papeis.find(({ de, ate }) => de <= dia && dia <= ate)?.atestado?.doenca
    const lida = await lerDela()
    for (const { chave, inicio, anterior } of afastamentosPorResponder(lida)) {
      const dias = lida.ausencias.filter(({ grupoId }) => grupoId === chave)
      await mudarDiasDeAusencia(dias, { mesmaDoenca: doencaDe(inicio) === doencaDe(anterior.inicio) })
    }
    await servidor.gatilhos.esperar()
    for (const linha of afastamentosParaOInss(await lerDela())) {
      const [acao] = lancamentoDaPassagem(linha, somarDias(linha.fim, 1), novoId())
      const resposta = await lancarEscalaZerada(acao, async () => true)
      if (resposta?.pulados.length) throw new Error(`${id}: ${resposta.pulados[0]!.texto}`)
    }
  }

  /** Quem passaria das horas da semana vai na mesma, e a folha há de perguntar pelo turno. */
  function cobrirTurno(funcionarioId: string, { dia, postoId, cobre: noLugarDe }: Turno) {
    const { horaEntrada: entrada, horaSaida: saida } = POSTOS.find(({ id }) => id === postoId)!
    return cobrir(
      casa,
      funcionarioId,
      { postoId: ondeFica(postoId), dias: [dia], entrada, saida },
      { noLugarDe, motivo: 'atestado' },
    )
  }

  async function digitarAsSaidas(dia: Dia) {
    for (const { funcionarioId, data, tipo } of await lerExcecoes(casa, dia, dia))
      if (tipo === 'dia-aberto') await digitarASaida(casa, funcionarioId, data)
  }

  return { admitir, mudarContrato, transferir, guardarAtestado, lancarAtestado, cobrirTurno, digitarAsSaidas }
}
export type Atos = ReturnType<typeof criarAtos>

export interface Ato {
  dia: Dia
  fazer: () => Promise<unknown>
}

/** O que o escritório registra de uma vida, no dia em que o sabe. */
function atosDaVida(atos: Atos, vida: Vida): Ato[] {
  const { id, registrada, salario, periculosidade, posto, ausencias, turnos } = vida
  const mudancas = <T>(fatos: Vida['salario'] | Vida['periculosidade'], campo: T & string): Ato[] =>
    fatos.slice(1).map(({ sabe, desde, valor, acordo }) => ({
      dia: sabe,
      fazer: () => atos.mudarContrato(id, desde, { [campo]: valor }, acordo),
    }))
  return [
    { dia: registrada, fazer: () => atos.admitir(vida) },
    ...mudancas(salario, 'salarioCentavos'),
    ...mudancas(periculosidade, 'adicionalPericulosidade'),
    ...posto.slice(1).map(({ sabe, desde }) => ({ dia: sabe, fazer: () => atos.transferir(vida, desde) })),
    ...ausencias.flatMap(fora =>
      fora.atestado ? { dia: fora.atestado.sabe, fazer: () => atos.lancarAtestado(vida, fora) } : [],
    ),
    ...turnos.flatMap(turno => (turno.cobre ? { dia: turno.dia, fazer: () => atos.cobrirTurno(id, turno) } : [])),
    // O turno da noite ainda está aberto na manhã seguinte.
    ...turnos.flatMap(({ dia, esqueceuASaida }) =>
      esqueceuASaida ? { dia: somarDias(dia, 2), fazer: () => atos.digitarAsSaidas(dia) } : [],
    ),
  ]
}

/** Cada cargo com o seu sindicato, que paga os adicionais por outros percentuais. */
async function assinarConvencoes({ gravar }: Casa) {
  const deCada = Object.entries(CARGOS).flatMap(([nome, cargo]) => ('categoria' in cargo ? { nome, ...cargo } : []))
  const cargos = deCada.map(({ nome, categoria }) => ({ nome, categoriaSindical: categoria }))
  await gravar('config/dp', { cargos, ...ligadas() })
  for (const [i, { categoria, extra, domFer, noturno }] of deCada.entries()) {
    const sindicato = { nome: categoria, cnpj: `1144477700016${i}`, tipo: 'laboral', categoria }
    await gravar(`sindicatos/s${i}`, { ...sindicato, base: { uf: 'MG', municipios: [] } })
    const adicionais = { noturnoPercentual: noturno, horaExtraComumPct: extra, horaExtraDomingoFeriadoPct: domFer }
    const emVigor = versoes({ adicionais }, { vigenteDe: '2020-01-01', vigenteAte: '2027-12-31' })
    const { id, ...dela } = convencao(`cct${i}`, { categoria, sindicatoLaboralId: `s${i}`, versoes: emVigor })
    await gravar(`instrumentos/${id}`, dela)
  }
}

/** Vive os dias um a um: batem-se os pontos, correm as rotinas, e o escritório faz o que tem a fazer. */
export async function abrirEscritorio(
  casa: Casa,
  vidas: readonly Vida[],
  restoDaFicha?: RestoDaFicha,
  comOsMesesReabertos: ComOsMesesReabertos = async (_, gravar) => void (await gravar()),
  /** Como cada coisa se faz neste escritório. */
  aoSeuJeito = (atos: Atos): Atos => atos,
) {
  const { em, banco, raiz, gravar, servidor } = casa
  await gravar(`empresas/${EMPRESA}`, { nome: 'Guarda Certa', cnpj: '11222333000181' })
  // O governo traz as convenções dele.
  const comConvencoes = MUNDO === 'dificil' && !restoDaFicha
  if (comConvencoes) await assinarConvencoes(casa)
  for (const { id, perigoso, onde } of POSTOS) {
    if (onde) continue
    await gravar(`postos/${id}`, {
      nome: id,
      clienteId: 'c',
      ...(comConvencoes && { uf: 'MG', municipio: 'Contagem' }),
    })
    if (perigoso) await gravar(`postos_risco/${id}`, { adicionalPericulosidade: true })
  }
  const atos = aoSeuJeito(criarAtos(casa, restoDaFicha ?? (() => ({})), comOsMesesReabertos))
  const comeca = hoje()
  for (const vida of vidas) if (vida.registrada <= comeca) await atos.admitir(vida)
  await servidor.gatilhos.esperar()
  const agenda = vidas.flatMap(vida => atosDaVida(atos, vida)).filter(({ dia }) => dia > comeca)
  const batidas = agruparPor(vidas.flatMap(batidasDe), ({ chega }) => chega)

  async function bater(dia: Dia) {
    em(dia, '23:30')
    const chegaram = batidas.get(dia) ?? []
    const eDoDia = ({ batida }: (typeof chegaram)[number]) => diaNoFuso(batida.data) === dia
    // Com as de quase todos os dias, os gatilhos não têm o que fazer: são dezenas de milhares, e levariam metade do ano.
    for (const [onde, quais] of [
      [banco.semGatilhos(), chegaram.filter(eDoDia)],
      [banco, chegaram.filter(uma => !eDoDia(uma))],
    ] as const) {
      const lote = onde.lote()
      for (const { id, batida } of quais) lote.gravar(`${raiz}/pontos/${id}`, batida)
      await onde.escrever(lote)
    }
  }

  let agora = comeca
  return {
    mudarContrato: atos.mudarContrato,
    /** Outros atos, de quem paga. */
    marcar: (...outros: Ato[]) => void agenda.push(...outros),
    async viverAte(dia: Dia) {
      while (agora < dia) {
        await bater(agora)
        agora = somarDias(agora, 1)
        await saltarPara(casa, agora, '10:00')
        for (const rotina of ROTINAS_DO_DP) await casa.rotina(rotina)
        for (const ato of agenda) {
          if (ato.dia !== agora) continue
          await ato.fazer()
          await servidor.gatilhos.esperar()
        }
      }
    },
  }
}
