import { SEMPRE, type ValeDesde, type ValorAnterior } from '@nuvem/comum/anteriores'
import { novoId } from '@nuvem/comum/caminhos'
import { ErroDaNuvem } from '@nuvem/comum/erros'
import { type Dados, MarcaDeEscrita } from '@nuvem/comum/valores'
import type { Lote } from '@nuvem/servidor/banco'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import { devolverAcesso } from '@/afastamentos/rescisao/servidor/devolverAcesso'
import { ehDiaIso, somarDias } from '@/data/calendario/dias'
import { diaBr, mesBr } from '@/data/calendario/textos'
import { chavesDoRegistro, registroDaReserva } from '@/data/chaves/catalogo'
import { soltarChaves } from '@/data/servidor/soltarChaves'
import { anotarAcaoNaTrilha, anotarNaTrilha } from '@/data/servidor/trilha'
import { paraComparar } from '@/data/texto/basico'
import { SITUACOES_PENDENTES } from '@/escalas/extras/extra'
import type { Extra } from '@/escalas/tipos'
import { DECIMO_COM_LINHAS, type DecimoFechado } from '@/folha/decimo/decimoFechado'
import { primeirosNomes } from '@/folha/fechamento/travasDoFechamento'
import { type CabecalhoDaFolha, FOLHA_COM_LINHAS } from '@/folha/folhaFechada'
import { oQueCompleta, passadoQueCompleta } from '../saida/oQueCompleta'
import { aindaNaoEntrou, dataDaSaida, estaAtivaEm } from '../situacaoDaPessoa'
import type { Funcionario } from '../tipos'
import { ehFreelancer, vinculoFreelancer, vinculoPadrao } from '../vinculo'
import { caminhoDaFicha, emLotes, lerFicha, reservasDaFicha, soOQueMuda } from './fichas'
import { passarONomeDaFicha } from './passarONome'
import { type ContratoQueAcabou, type Plano, planejarJuncao, type Troca } from './planejarJuncao'
import { type Citacao, frasesDasFalhas, rastroDaPessoa, resumoDasCitacoes, trocarNasChaves } from './rastro'
import { ACESSO_AO_PORTAL } from './registroDasDuasFichas'

export interface RespostaDaJuncao {
  ok: boolean
  bloqueios: string[]
  movidos: number
}

function trocar(lote: Lote, { citacao, destino, porCima, dados, completa }: Troca): void {
  if (destino !== citacao.caminho) {
    if (completa) lote.atualizar(completa.caminho, completa.dados)
    if (destino) lote[porCima ? 'gravar' : 'criar'](destino, dados)
    lote.apagar(citacao.caminho)
    return
  }
  const { id: _, ...antes } = citacao.registro
  lote.atualizar(destino, soOQueMuda(antes, dados))
}

const DOS_DIAS: ReadonlySet<string> = new Set(['escalas', 'turnos', 'extras'])
const ehDosDias = ({ citacao }: Troca): boolean => DOS_DIAS.has(citacao.colecao)

/**
 * A lotação, os turnos e as diárias vão num commit só: entre uns e outros, o servidor cancelava a diária, ou lançava-a de novo pela
 * tabela de hoje. E vão no fim, quando as batidas que dizem quem veio já são da ficha que fica. Falso se uma diária foi entretanto
 * para pagamento: o que se decidiu dela já não vale.
 */
function passarOsDias({ ator, banco }: Contexto, { trocas, faltasFalsas }: Plano, sairId: string): Promise<boolean> {
  const raiz = `orgs/${ator.orgId}`
  const dosDias = trocas.filter(ehDosDias)
  const eramPagas = new Set(
    dosDias.flatMap(({ citacao }) => (citacao.registro.status === 'enviado' ? citacao.registro.id : [])),
  )
  return banco.transacao(async t => {
    const pagas = await t.buscar(`${raiz}/extras`, {
      filtros: [
        ['funcionarioId', '==', sairId],
        ['status', '==', 'enviado'],
      ],
    })
    if (pagas.some(({ id }) => !eramPagas.has(id))) return false
    // As batidas já passaram, e por elas o servidor pode ter lançado entretanto a mesma diária, pela tabela de hoje.
    for (const troca of dosDias) trocar(t, { ...troca, porCima: true })
    for (const id of faltasFalsas) {
      const falta = await t.ler(`${raiz}/ocorrencias/${id}`)
      if (!falta) continue
      t.apagar(`${raiz}/ocorrencias/${id}`).apagar(`${raiz}/ocorrencias_detalhe/${id}`)
      anotarNaTrilha(t, ator, { acao: 'exclusao', colecao: 'ocorrencias', docId: id, antes: falta, depois: null })
    }
    return true
  })
}

/**
 * O portal lê o vínculo na própria conta: ela passa a abrir a ficha que fica. Onde esta já tem acesso, a outra conta
 * fecha-se, ou uma senha que o RH já tinha desligado voltaria a valer.
 */
async function religarContas({ ator, banco, contas }: Contexto, sairId: string, manterId: string): Promise<void> {
  const desativada = !!(await banco.ler(`orgs/${ator.orgId}/${ACESSO_AO_PORTAL}/${manterId}`))
  for (const { uid, marcas } of await contas.comMarcas({ orgId: ator.orgId, funcionarioId: sairId })) {
    await contas.mudar(uid, { marcas: { ...marcas, funcionarioId: manterId }, ...(desativada && { desativada }) })
    // Quem está dentro ainda traz a ficha antiga, e a página lhe diria que o acesso foi desligado.
    await contas.revogar(uid)
  }
}

/** Por último, a ficha que sai entrega o que falta na outra e some, com a reserva do CPF dela. */
async function tirarFicha({ ator, banco }: Contexto, fica: Funcionario, sai: Funcionario): Promise<void> {
  const { orgId } = ator
  const completa = oQueCompleta(fica, sai)
  const [chave] = chavesDoRegistro('funcionarios', { ...fica, ...completa })
  const [reserva] = reservasDaFicha(orgId, { ...fica, ...completa })
  await banco.transacao(async t => {
    await soltarChaves(t, orgId, 'funcionarios', sai)
    const reservou = reserva && (await t.ler<{ ref: string }>(reserva))?.ref
    // Uma terceira ficha com o mesmo CPF pode tê-lo reservado.
    if (chave && reserva && (!reservou || [fica.id, sai.id].includes(reservou)))
      t.gravar(reserva, registroDaReserva('funcionarios', chave.especie, fica.id, new Date().toISOString()))
    t.atualizar(caminhoDaFicha(orgId, fica.id), {
      ...completa,
      atualizadoEm: new MarcaDeEscrita({ $m: 'hora' }),
      valeDesde: SEMPRE,
      jaValeram: passadoQueCompleta(fica, sai),
    })
    t.apagar(caminhoDaFicha(orgId, sai.id))
    // A quem casou e ganhou uma ficha nova, o banco ainda chama pelo nome da outra.
    if (paraComparar(sai.nome) !== paraComparar(fica.nome))
      t.criar(`orgs/${orgId}/funcionarios_historico/${novoId()}`, {
        fichaId: sai.id,
        tipo: 'apagou',
        mudancas: [],
        cortadas: 0,
        mexeuNoBanco: false,
        quando: new Date().toISOString(),
        nomeAnterior: sai.nome,
      })
    anotarNaTrilha(t, ator, { acao: 'exclusao', colecao: 'funcionarios', docId: sai.id, antes: sai, depois: null })
    anotarAcaoNaTrilha(t, ator, {
      colecao: 'funcionarios',
      docId: fica.id,
      alvo: fica.nome,
      resumo: `Juntou à ficha "${fica.nome}" a ficha repetida "${sai.nome}"`,
    })
  })
}

/** Quem trabalhava por diária antes de ser admitido: sem isto, os dias de antes eram de quem ainda não tinha entrado, e não se pagavam. */
function eraFreelancer(
  fica: Funcionario,
  sai: Funcionario | null,
): { valeDesde?: ValeDesde; jaValeram?: ValorAnterior[] } {
  const { admissao, anteriores = [], contratosAnteriores } = fica
  const jaSeSabe = !!contratosAnteriores?.length || anteriores.some(({ campo }) => campo === 'vinculo')
  if (jaSeSabe || !ehDiaIso(admissao) || !fica.vinculo || ehFreelancer(fica) || !ehFreelancer(sai)) return {}
  const ate = somarDias(admissao, -1)
  return { valeDesde: SEMPRE, jaValeram: [{ campo: 'vinculo', ate, valor: vinculoFreelancer }] }
}

/** Calada sobre o vínculo, a ficha do emprego ficava com o da outra, que só trabalha por diária, e a pessoa saía da folha. */
const comOVinculo = (fica: Funcionario, sai: Funcionario | null): Funcionario =>
  !fica.vinculo && !ehFreelancer(fica) && (fica.admissao || fica.salarioCentavos) && ehFreelancer(sai)
    ? { ...fica, vinculo: vinculoPadrao }
    : fica

/** Uma planilha põe um vínculo em toda a gente: é pela admissão, ou pela folha, que se sabe que a pessoa tem um salário. */
const perderiaOSalario = (fica: Funcionario, sai: Funcionario | null, citacoes: readonly Citacao[]): boolean =>
  !!sai &&
  ehFreelancer(fica) &&
  !ehFreelancer(sai) &&
  estaAtivaEm(sai) &&
  (!!sai.admissao || citacoes.some(({ colecao }) => colecao === FOLHA_COM_LINHAS.linhas))

/**
 * O dia trabalhado por diária quando, pela ficha que fica, a pessoa já tinha saído ou ainda não tinha voltado: em nome dela, a diária
 * cancelava-se.
 */
function diariasQueSePerdiam(fica: Funcionario, sai: Funcionario | null, citacoes: readonly Citacao[]): string[] {
  const { jaValeram = [] } = eraFreelancer(fica, sai)
  const comoFica = { ...fica, anteriores: [...(fica.anteriores ?? []), ...jaValeram] }
  const saida = dataDaSaida(fica) ?? '9999-12-31'
  const dias = citacoes.flatMap(({ colecao, dela, registro }) => {
    const { status, data } = registro as unknown as Extra
    const porPagar = colecao === 'extras' && dela && SITUACOES_PENDENTES.includes(status)
    return porPagar && (saida < data || aindaNaoEntrou(comoFica, data)) ? data : []
  })
  if (!dias.length) return []
  return [
    `Pela ficha que fica, a pessoa não estava na empresa em ${primeirosNomes(dias.sort().map(diaBr))}, e a outra tem diárias desses dias por pagar, que se cancelavam. Mande-as para pagamento, ou traga de volta a ficha que fica, antes de juntar.`,
  ]
}

const COM_RESCISAO =
  'A ficha que sairia tem um desligamento confirmado. Mantenha essa ficha, ou desfaça a confirmação antes de juntar.'

const DE_QUEM_TRABALHA_POR_DIARIA =
  'A ficha que sairia é a do emprego, e a que ficaria só trabalha por diária: a pessoa deixaria de receber o salário. Troque-as.'

const porQueNaoSeJuntam = ({ batem, diasPagos }: Plano): string[] => [
  ...(batem.length
    ? [
        `As duas fichas têm ${resumoDasCitacoes(batem)} do mesmo mês, e não se juntam. Desligue a que sobra: o histórico dela fica.`,
      ]
    : []),
  ...(diasPagos.length
    ? [
        `As duas fichas têm a diária de ${primeirosNomes(diasPagos.sort().map(diaBr))}, e a da que sairia já foi para pagamento: não se juntam. Desligue a que sobra: o histórico dela fica.`,
      ]
    : []),
]

/** Os cabeçalhos em que as duas fichas têm uma linha. */
async function comAsDuas<C>(
  { ator, banco }: Contexto,
  { colecao, linhas }: { colecao: string; linhas: string },
  citacoes: readonly Citacao[],
  manterId: string,
): Promise<C[]> {
  const raiz = `orgs/${ator.orgId}`
  const daQueFica = await banco.buscar<Dados>(`${raiz}/${linhas}`, { filtros: [['funcionarioId', '==', manterId]] })
  const daQueSai = new Set(citacoes.filter(c => c.colecao === linhas).map(({ registro }) => registro.registroId))
  const emComum = daQueFica.filter(({ registroId }) => daQueSai.has(registroId))
  const lidos = await Promise.all(emComum.map(({ registroId }) => banco.ler<C>(`${raiz}/${colecao}/${registroId}`)))
  return lidos.flatMap(cabecalho => cabecalho ?? [])
}

/**
 * Com duas linhas da mesma pessoa numa folha fechada, ou no 13º completo, o eSocial recusaria a remuneração, e cada tela só acharia
 * uma. As da 1ª parcela do 13º somam-se.
 */
async function pagosNasDuas(contexto: Contexto, citacoes: readonly Citacao[], manterId: string): Promise<string[]> {
  const folhas = await comAsDuas<CabecalhoDaFolha>(contexto, FOLHA_COM_LINHAS, citacoes, manterId)
  const meses = folhas.flatMap(({ reabertaEm, competencia }) => (reabertaEm ? [] : mesBr(competencia)))
  const decimos = await comAsDuas<DecimoFechado>(contexto, DECIMO_COM_LINHAS, citacoes, manterId)
  const anos = decimos.flatMap(um => (um.parcela === 'anual' && um.situacao === 'fechada' ? um.ano : []))
  return [
    ...(meses.length
      ? [
          `As duas fichas estão na folha fechada de ${meses.join(', ')}. Reabra o mês antes de juntar, e feche-o de novo depois.`,
        ]
      : []),
    ...(anos.length
      ? [
          `As duas fichas estão no 13º completo de ${anos.join(', ')}, que está fechado. Reabra-o antes de juntar, e feche-o de novo depois.`,
        ]
      : []),
  ]
}

function contratoQueAcabou(fica: Funcionario, sai: Funcionario | null): ContratoQueAcabou | null {
  const saida = sai && dataDaSaida(sai)
  const { admissao } = fica
  return saida && ehDiaIso(admissao) && saida < admissao ? { saida, admissaoSeguinte: admissao } : null
}

/** Passa o histórico de uma ficha para outra da mesma pessoa. Interrompida no meio, chamada de novo ela termina. */
export async function juntarFichas(contexto: Contexto, manterId: string, sairId: string): Promise<RespostaDaJuncao> {
  const { ator, banco } = contexto
  const guardada = await lerFicha(contexto, manterId)
  const sai = await lerFicha(contexto, sairId)
  if (!guardada) throw new ErroDaNuvem('not-found', 'A ficha que ficaria não existe mais.')
  if (!sai && !guardada.juntouFichas?.includes(sairId))
    throw new ErroDaNuvem('not-found', 'A ficha que sairia não existe mais.')
  const fica = comOVinculo(guardada, sai)
  if (sai?.rescisaoId || sai?.contratosAnteriores?.length) return { ok: false, bloqueios: [COM_RESCISAO], movidos: 0 }

  const { citacoes, falhas } = await rastroDaPessoa(banco, ator.orgId, sairId, trocarNasChaves)
  if (falhas.length) return { ok: false, bloqueios: frasesDasFalhas(falhas), movidos: 0 }
  if (perderiaOSalario(fica, sai, citacoes)) return { ok: false, bloqueios: [DE_QUEM_TRABALHA_POR_DIARIA], movidos: 0 }
  const pagos = await pagosNasDuas(contexto, citacoes, manterId)
  if (pagos.length) return { ok: false, bloqueios: pagos, movidos: 0 }
  const contrato = { acabou: contratoQueAcabou(fica, sai), matricula: fica.matricula }
  const plano = await planejarJuncao(contexto, citacoes, sairId, manterId, contrato)
  const bloqueios = [...porQueNaoSeJuntam(plano), ...diariasQueSePerdiam(fica, sai, citacoes)]
  if (bloqueios.length) return { ok: false, bloqueios, movidos: 0 }

  const pontos = `orgs/${ator.orgId}/pontos` as const
  const lidos = new Set(citacoes.map(({ caminho }) => caminho))
  const anotada = await banco.transacao(async t => {
    const batidas = await t.buscar(pontos, { filtros: [['funcionarioId', '==', sairId]] })
    if (batidas.some(({ id }) => !lidos.has(`${pontos}/${id}`))) return false
    t.atualizar(caminhoDaFicha(ator.orgId, manterId), {
      juntouFichas: new MarcaDeEscrita({ $m: 'unir', v: [sairId, ...(sai?.juntouFichas ?? [])] }),
      ...(fica !== guardada && { vinculo: fica.vinculo, valeDesde: SEMPRE }),
      ...eraFreelancer(fica, sai),
    })
    return true
  })
  // As que entram depois de anotada a junção já se sabe de quem são; as que entraram enquanto se lia ficariam sem ninguém.
  if (!anotada) return juntarFichas(contexto, manterId, sairId)
  // Antes dos registros: parada no meio, a junção repetida ainda sabe qual dos acessos sobra.
  await religarContas(contexto, sairId, manterId)
  const asOutras = plano.trocas.filter(troca => !ehDosDias(troca))
  await emLotes(contexto, asOutras, trocar)
  if (!(await passarOsDias(contexto, plano, sairId))) return juntarFichas(contexto, manterId, sairId)
  if (sai) await tirarFicha(contexto, fica, sai)
  // O rosto e a escala que vieram da outra ficha traziam o nome dela.
  if (sai && sai.nome !== fica.nome) await passarONomeDaFicha(banco, ator.orgId, manterId, sai.nome)
  // A conta que se bloqueou com a ficha repetida é de quem trabalha aqui.
  await devolverAcesso(banco, ator.orgId, manterId)
  return { ok: true, bloqueios: [], movidos: plano.trocas.length }
}
