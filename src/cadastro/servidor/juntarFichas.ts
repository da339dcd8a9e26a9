import { SEMPRE } from '@nuvem/comum/anteriores'
import { ErroDaNuvem } from '@nuvem/comum/erros'
import { type Dados, MarcaDeEscrita } from '@nuvem/comum/valores'
import type { Banco, Lote } from '@nuvem/servidor/banco'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import { carimboDoServidor } from '@/afastamentos/rescisao/servidor/escalaERelogio'
import {
  COLECAO_PAPEIS_RESPONDIDOS,
  idDoPapelRespondido,
  type PapelRespondido,
  papelParaGuardar,
} from '@/comunicacao/publicados/papeisRespondidos'
import { type Dia, ehDiaIso, somarDias } from '@/data/calendario/dias'
import { diaBr, mesBr } from '@/data/calendario/textos'
import { chavesDoRegistro, registroDaReserva } from '@/data/chaves/catalogo'
import { agruparPor } from '@/data/empresa/agruparPor'
import { anotarAcaoNaTrilha, anotarNaTrilha } from '@/data/servidor/trilha'
import { emLista } from '@/data/texto/basico'
import { type CabecalhoDaFolha, FOLHA_COM_LINHAS } from '@/folha/folhaFechada'
import type { Ator } from '@/sessao/permissoes/ator'
import { oQueCompleta, passadoQueCompleta } from '../saida/oQueCompleta'
import type { Funcionario } from '../tipos'
import { ehFreelancer, vinculoFreelancer } from '../vinculo'
import { caminhoDaFicha, emLotes, lerFicha, reservasDaFicha, soOQueMuda } from './fichas'
import { type Citacao, frasesDasFalhas, rastroDaPessoa, resumoDasCitacoes, trocarId, trocarNasChaves } from './rastro'
import { ACESSO_AO_PORTAL, desfechoDe } from './registroDasDuasFichas'

export interface RespostaDaJuncao {
  ok: boolean
  bloqueios: string[]
  movidos: number
}

interface Troca {
  citacao: Citacao
  /** Nulo para o que sai com a ficha. */
  destino: string | null
  /** Toma o lugar do que lá estava. */
  porCima?: boolean
  dados: Dados
  /** O que só o registro que sai sabia, para o da ficha que fica. */
  completa?: { caminho: string; dados: Dados }
}

interface Plano {
  trocas: Troca[]
  /** Os registros que as duas têm, e de que nenhum pode sair. */
  batem: Citacao[]
  /** Os dias que as duas têm a pagar, e que já se mandaram pagar na que sai. */
  diasPagos: Dia[]
}

/** A pessoa fica com uma lotação e um rosto ativos: os da ficha que sai só continuam se a outra não tem. */
const ENCERRAR: Readonly<Record<string, { ativo: (r: Dados) => boolean; como: (quem: Ator) => Dados }>> = {
  escalas: {
    ativo: r => (r.status ?? 'Ativo') === 'Ativo',
    // Sem o carimbo não se sabe até que dia ela trabalhou ali, e os meses de antes ficariam sem o posto.
    como: quem => ({
      status: 'Inativo',
      alteracaoDaEscala: { ...carimboDoServidor(quem, { motivo: 'ficha juntada a outra' }) },
    }),
  },
  biometria: { ativo: r => r.ativo === true, como: () => ({ ativo: false }) },
}

async function jaTemAtivo({ ator, banco }: Contexto, colecao: string, pessoaId: string): Promise<boolean> {
  const dela = await banco.buscar<Dados>(`orgs/${ator.orgId}/${colecao}`, {
    filtros: [['funcionarioId', '==', pessoaId]],
  })
  return dela.some(ENCERRAR[colecao]!.ativo)
}

const DO_DIA_DE_TRABALHO: ReadonlySet<string> = new Set(['turnos', 'extras'])

/** O registro como fica em nome da outra ficha. */
export function comOutraFicha(colecao: string, antes: Dados, sairId: string, manterId: string): Dados {
  const dados = { ...(trocarId(antes, sairId, manterId, trocarNasChaves) as Dados) }
  // O hash de uma batida numerada foi feito com o id que sai, e está no comprovante da pessoa.
  if (colecao === 'pontos' && antes.hash) dados.funcionarioIdOriginal = antes.funcionarioIdOriginal ?? sairId
  // A resposta não chegou agora: sem isto, pedia-se que se conferisse se a pessoa veio.
  if (colecao === 'turnos') dados.confirmadoTarde = antes.confirmadoTarde ?? false
  return dados
}

/** O papel que a ficha que sai tinha no lugar do da outra. Já guardado, com a resposta, não se guarda por cima. */
async function papelGuardado(banco: Banco, raiz: string, { colecao }: Citacao, idNaOutra: string, papel: Dados) {
  const destino = `${raiz}/${COLECAO_PAPEIS_RESPONDIDOS}/${idDoPapelRespondido(idNaOutra, papel.hash)}`
  const dados = papelParaGuardar(colecao as PapelRespondido['colecao'], idNaOutra, papel)
  const guardado = await banco.ler<PapelRespondido>(destino)
  const jaEsta = !!guardado && (!!guardado.ciencia || !papel.ciencia)
  return { destino: jaEsta ? null : destino, porCima: true, dados }
}

async function planejarTrocas(contexto: Contexto, citacoes: Citacao[], sairId: string, manterId: string) {
  const { ator, banco } = contexto
  const encerrar = new Set<string>()
  for (const colecao of Object.keys(ENCERRAR)) if (await jaTemAtivo(contexto, colecao, manterId)) encerrar.add(colecao)
  const plano: Plano = { trocas: [], batem: [], diasPagos: [] }
  for (const citacao of citacoes) {
    const { id, ...antes } = citacao.registro
    const dados = comOutraFicha(citacao.colecao, antes, sairId, manterId)
    if (encerrar.has(citacao.colecao) && ENCERRAR[citacao.colecao]!.ativo(dados))
      Object.assign(dados, ENCERRAR[citacao.colecao]!.como(ator))
    const idNaOutra = citacao.noId ? id.replace(sairId, manterId) : id
    const destino = `${citacao.caminho.slice(0, -id.length)}${idNaOutra}`
    const daQueFica = citacao.noId ? await banco.ler<Dados>(destino) : null
    if (!daQueFica) {
      plano.trocas.push({ citacao, destino, dados })
      continue
    }
    const desfecho = desfechoDe(citacao.colecao, dados, daQueFica)
    if (desfecho.vale === 'os-dois') {
      if (desfecho.diariaPaga) plano.diasPagos.push(String(dados.data))
      else plano.batem.push(citacao)
    } else if (desfecho.vale === 'o-que-chega') plano.trocas.push({ citacao, destino, porCima: true, dados })
    else if (desfecho.guarda)
      plano.trocas.push({
        citacao,
        ...(await papelGuardado(banco, `orgs/${ator.orgId}`, citacao, idNaOutra, dados)),
      })
    else {
      const { completa = {} } = desfecho
      plano.trocas.push({
        citacao,
        destino: null,
        dados,
        ...(Object.keys(completa).length && { completa: { caminho: destino, dados: completa } }),
      })
    }
  }
  return plano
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

/**
 * O turno e a diária dele têm o mesmo id, e vão no mesmo commit: entre um e outro, o servidor lançava-a de novo, pela tabela de hoje.
 * E vão no fim, quando as batidas que dizem quem veio já são da ficha que fica.
 */
function emOrdem(trocas: readonly Troca[]): Troca[][] {
  const doDia = ({ citacao }: Troca) => DO_DIA_DE_TRABALHO.has(citacao.colecao)
  const juntas = agruparPor(trocas.filter(doDia), ({ citacao }) => citacao.registro.id)
  return [...trocas.filter(troca => !doDia(troca)).map(troca => [troca]), ...juntas.values()]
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
  const lote = banco.lote()
  for (const reserva of reservasDaFicha(orgId, sai)) lote.apagar(reserva)
  const [chave] = chavesDoRegistro('funcionarios', { ...fica, ...completa })
  const [reserva] = reservasDaFicha(orgId, { ...fica, ...completa })
  if (chave && reserva)
    lote.gravar(reserva, registroDaReserva('funcionarios', chave.especie, fica.id, new Date().toISOString()))
  lote.atualizar(caminhoDaFicha(orgId, fica.id), {
    ...completa,
    atualizadoEm: new MarcaDeEscrita({ $m: 'hora' }),
    valeDesde: SEMPRE,
    jaValeram: passadoQueCompleta(fica, sai),
  })
  lote.apagar(caminhoDaFicha(orgId, sai.id))
  anotarNaTrilha(lote, ator, 'exclusao', 'funcionarios', sai.id, sai, null)
  anotarAcaoNaTrilha(lote, ator, {
    colecao: 'funcionarios',
    docId: fica.id,
    alvo: fica.nome,
    resumo: `Juntou à ficha "${fica.nome}" a ficha repetida "${sai.nome}"`,
  })
  await banco.escrever(lote)
}

/** Quem trabalhava por diária antes de ser admitido: sem isto, os dias de antes eram de quem ainda não tinha entrado, e não se pagavam. */
function eraFreelancer(fica: Funcionario, sai: Funcionario | null) {
  const { admissao, anteriores = [], contratosAnteriores } = fica
  const jaSeSabe = !!contratosAnteriores?.length || anteriores.some(({ campo }) => campo === 'vinculo')
  if (jaSeSabe || !ehDiaIso(admissao) || !fica.vinculo || ehFreelancer(fica) || !ehFreelancer(sai)) return {}
  const ate = somarDias(admissao, -1)
  return { valeDesde: SEMPRE, jaValeram: [{ campo: 'vinculo', ate, valor: vinculoFreelancer }] }
}

const COM_RESCISAO =
  'A ficha que sairia tem um desligamento confirmado. Mantenha essa ficha, ou desfaça a confirmação antes de juntar.'

const porQueNaoSeJuntam = ({ batem, diasPagos }: Omit<Plano, 'trocas'>): string[] => [
  ...(batem.length
    ? [
        `As duas fichas têm ${resumoDasCitacoes(batem)} do mesmo mês, e não se juntam. Desligue a que sobra: o histórico dela fica.`,
      ]
    : []),
  ...(diasPagos.length
    ? [
        `As duas fichas têm a diária de ${emLista(diasPagos.sort().map(diaBr))}, e a da que sairia já foi para pagamento. Mantenha essa ficha, ou desligue a que sobra: o histórico dela fica.`,
      ]
    : []),
]

/** Com duas linhas da mesma pessoa numa folha fechada, o eSocial recusaria a remuneração, e cada tela só acharia uma. */
async function mesesPagosNasDuas({ ator, banco }: Contexto, citacoes: Citacao[], manterId: string): Promise<string[]> {
  const { colecao, linhas } = FOLHA_COM_LINHAS
  const raiz = `orgs/${ator.orgId}`
  const daQueFica = await banco.buscar<Dados>(`${raiz}/${linhas}`, { filtros: [['funcionarioId', '==', manterId]] })
  const daQueSai = new Set(citacoes.filter(c => c.colecao === linhas).map(({ registro }) => registro.registroId))
  const emComum = daQueFica.filter(({ registroId }) => daQueSai.has(registroId))
  const folhas = await Promise.all(
    emComum.map(({ registroId }) => banco.ler<CabecalhoDaFolha>(`${raiz}/${colecao}/${registroId}`)),
  )
  return folhas.flatMap(folha => (folha && !folha.reabertaEm ? [mesBr(folha.competencia)] : []))
}

/** Passa o histórico de uma ficha para outra da mesma pessoa. Interrompida no meio, chamada de novo ela termina. */
export async function juntarFichas(contexto: Contexto, manterId: string, sairId: string): Promise<RespostaDaJuncao> {
  const { ator, banco } = contexto
  const fica = await lerFicha(contexto, manterId)
  const sai = await lerFicha(contexto, sairId)
  if (!fica) throw new ErroDaNuvem('not-found', 'A ficha que ficaria não existe mais.')
  if (!sai && !fica.juntouFichas?.includes(sairId))
    throw new ErroDaNuvem('not-found', 'A ficha que sairia não existe mais.')
  if (sai?.rescisaoId || sai?.contratosAnteriores?.length) return { ok: false, bloqueios: [COM_RESCISAO], movidos: 0 }

  const { citacoes, falhas } = await rastroDaPessoa(banco, ator.orgId, sairId, trocarNasChaves)
  if (falhas.length) return { ok: false, bloqueios: frasesDasFalhas(falhas), movidos: 0 }
  const meses = await mesesPagosNasDuas(contexto, citacoes, manterId)
  if (meses.length)
    return {
      ok: false,
      bloqueios: [
        `As duas fichas estão na folha fechada de ${meses.join(', ')}. Reabra o mês antes de juntar, e feche-o de novo depois.`,
      ],
      movidos: 0,
    }
  const { trocas, ...semSaida } = await planejarTrocas(contexto, citacoes, sairId, manterId)
  const bloqueios = porQueNaoSeJuntam(semSaida)
  if (bloqueios.length) return { ok: false, bloqueios, movidos: 0 }

  const pontos = `orgs/${ator.orgId}/pontos`
  const lidos = new Set(citacoes.map(({ caminho }) => caminho))
  const anotada = await banco.transacao(async t => {
    const batidas = await t.buscar(pontos, { filtros: [['funcionarioId', '==', sairId]] })
    if (batidas.some(({ id }) => !lidos.has(`${pontos}/${id}`))) return false
    t.atualizar(caminhoDaFicha(ator.orgId, manterId), {
      juntouFichas: new MarcaDeEscrita({ $m: 'unir', v: [sairId, ...(sai?.juntouFichas ?? [])] }),
      ...eraFreelancer(fica, sai),
    })
    return true
  })
  // As que entram depois de anotada a junção já se sabe de quem são; as que entraram enquanto se lia ficariam sem ninguém.
  if (!anotada) return juntarFichas(contexto, manterId, sairId)
  // Antes dos registros: parada no meio, a junção repetida ainda sabe qual dos acessos sobra.
  await religarContas(contexto, sairId, manterId)
  await emLotes(contexto, emOrdem(trocas), (lote, juntas) => {
    for (const troca of juntas) trocar(lote, troca)
  })
  if (sai) await tirarFicha(contexto, fica, sai)
  return { ok: true, bloqueios: [], movidos: trocas.length }
}
