import { isDeepStrictEqual } from 'node:util'
import type { Colecoes } from '@nuvem/comum/colecoes'
import { CAMPO_ID } from '@nuvem/comum/consulta'
import { ErroDaNuvem } from '@nuvem/comum/erros'
import { type ArquivoGuardado, GUARDADOS } from '@nuvem/servidor/arquivos/guardado'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import { tabelaDeAcesso } from '@/acesso'
import { soltarChaves } from '@/data/servidor/soltarChaves'
import { anotarAcaoNaTrilha, anotarNaTrilha } from '@/data/servidor/trilha'
import type { RegistroDeAuditoria } from '@/data/trilha/mudanca'
import { apagarRosto } from './apagarRosto'
import { esquecimentos } from './esquecimentos'
import { esvaziar } from './esvaziar'
import { caminhoDaFicha, emLotes, lerFicha, soOQueMuda } from './fichas'
import { semONomePelaConta } from './nomesPelaConta'
import { type Citacao, frasesDasFalhas, nuncaFoiAoGoverno, rastroDaPessoa, resumoDasCitacoes } from './rastro'

export interface RespostaDoApagamento {
  ok: boolean
  bloqueios: string[]
  apagados: number
  /** Registros que ficam, sem os dados da pessoa. */
  esvaziados: number
  /** Registros de várias pessoas em que esta aparece: ficam como estão. */
  mencoes: number
}

type DeveFicar = (citacao: Citacao) => boolean

const sempre = () => true
/** O registro de um colega que só fala dela, como a diária de quem a cobriu, não é dela. */
const sendoDela =
  <R>(fica: (registro: R) => boolean): DeveFicar =>
  ({ dela, registro }) =>
    dela && fica(registro as unknown as R)

/** O que se pagou a alguém, o que se lhe deve, o ponto e o que o governo recebeu ficam, ainda que a pessoa peça para sair do sistema. */
const DE_GUARDA: Readonly<Record<string, DeveFicar>> = {
  folhas_fechadas: sempre,
  folhas_fechadas_versoes: sempre,
  folhas_complementares: sempre,
  adiantamentos_fechados: sempre,
  folhas_fechadas_linhas: sempre,
  folhas_fechadas_versoes_linhas: sempre,
  folhas_complementares_linhas: sempre,
  adiantamentos_fechados_linhas: sempre,
  decimos_fechados: sempre,
  decimos_fechados_linhas: sempre,
  contracheques: sendoDela(sempre),
  contracheques_importados: sendoDela(sempre),
  extras: sendoDela<Colecoes['extras']>(({ status }) => status !== 'cancelado'),
  rescisoes: sendoDela<Colecoes['rescisoes']>(({ situacao }) => situacao === 'confirmada'),
  ferias: sendoDela<Colecoes['ferias']>(({ status, pagoEm }) => status === 'Paga' || !!pagoEm),
  despesas_campo: sendoDela<Colecoes['despesas_campo']>(
    ({ situacao }) => situacao === 'pendente' || situacao === 'aprovada',
  ),
  pontos: sendoDela(sempre),
  esocial_eventos: citacao => !nuncaFoiAoGoverno(citacao),
}

const temDeFicar = (citacao: Citacao): boolean => DE_GUARDA[citacao.colecao]?.(citacao) ?? false

/** Saem por último: apagar a lotação ainda escreve no livro do posto. */
const HISTORICOS = [
  ['funcionarios_historico', 'fichaId'],
  ['postos_movimentos', 'funcionarioId'],
  ['funcionarios_donos_anteriores', 'registroId'],
] as const

/** O que se guarda pela conta de quem entra, e não pela ficha: por onde a pessoa andou, a conversa com a central, a CNH. */
const DA_CONTA = [
  ['mensagens', 'threadUid'],
  ['equipe_rastro', 'uid'],
  ['equipe_localizacoes', CAMPO_ID],
  ['equipe_pings', CAMPO_ID],
  ['equipe_avisos', CAMPO_ID],
  ['gestor_cobrancas', 'destinatarioUid'],
  ['frota_condutores', CAMPO_ID],
] as const

function bloqueiosDe(citacoes: readonly Citacao[], fichaId: string): string[] {
  const deGuarda = citacoes.filter(temDeFicar)
  const acessos = citacoes.filter(({ colecao, registro }) => colecao === 'usuarios' && registro.ativo !== false)
  return [
    ...(deGuarda.length
      ? [
          `A lei manda guardar o que se pagou ou se deve, o ponto e o que o governo recebeu: ${resumoDasCitacoes(deGuarda)}.`,
        ]
      : []),
    ...(acessos.length ? ['A pessoa ainda entra no sistema: tire antes o acesso dela em Usuários.'] : []),
    ...esquecimentos.flatMap(({ impede }) => impede?.(citacoes, fichaId) ?? []),
  ]
}

/** Os arquivos guardados nas pastas da pessoa e os que os registros dela apontavam. */
async function apagarArquivos(
  { ator, banco, arquivos }: Contexto,
  ids: readonly string[],
  apontados: ReadonlySet<unknown>,
): Promise<void> {
  const daPessoa: string[] = []
  for await (const pagina of banco.paginas<ArquivoGuardado>(`orgs/${ator.orgId}/${GUARDADOS}`))
    for (const { caminho } of pagina)
      if (apontados.has(caminho) || caminho.split('/').some(parte => ids.includes(parte))) daPessoa.push(caminho)
  for (const caminho of daPessoa) await arquivos.apagar(caminho)
}

/** As contas com que a pessoa entrava: a do sistema e a do portal. */
async function contasDaPessoa({ ator, contas }: Contexto, ids: readonly string[], perfis: readonly string[]) {
  const dasFichas = await Promise.all(ids.map(funcionarioId => contas.comMarcas({ orgId: ator.orgId, funcionarioId })))
  return [...new Set([...perfis, ...dasFichas.flat().map(({ uid }) => uid)])]
}

/** As contas, e o que está guardado por elas. */
async function apagarContas(contexto: Contexto, uids: readonly string[]): Promise<void> {
  const { ator, banco, contas, pessoas } = contexto
  if (!uids.length) return
  for (const [colecao, campo] of DA_CONTA) {
    const lugar = `orgs/${ator.orgId}/${colecao}`
    const guardados = await banco.buscar(lugar, { filtros: [[campo, 'in', uids]] })
    await emLotes(contexto, guardados, (lote, { id }) => lote.apagar(`${lugar}/${id}`))
  }
  for (const uid of uids) {
    const conta = await contas.ler(uid)
    if (conta?.marcas.orgId === ator.orgId && !pessoas.equipe.tem(conta)) await contas.apagar(uid)
  }
}

/** A trilha continua a dizer quem mexeu no quê; o CPF, o salário e o mais que se escreveu em cada campo eram da pessoa. */
async function esvaziarTrilha(contexto: Contexto, ids: readonly string[]): Promise<void> {
  const { ator, banco } = contexto
  const trilha = `orgs/${ator.orgId}/logs` as const
  const entradas = await banco.buscar<RegistroDeAuditoria>(trilha, { filtros: [['funcionarioId', 'in', ids]] })
  const comValores = entradas.filter(({ mudancas }) => mudancas.length)
  await emLotes(contexto, comValores, (lote, { id }) =>
    lote.atualizar(`${trilha}/${id}`, { mudancas: [] } satisfies Partial<RegistroDeAuditoria>),
  )
}

/** A ficha, o histórico e os arquivos de uma pessoa. A ficha é a última: o que parar no meio continua de onde estava. */
export async function apagarTudo(contexto: Contexto, fichaId: string, motivo: string): Promise<RespostaDoApagamento> {
  const { ator, banco } = contexto
  const ficha = await lerFicha(contexto, fichaId)
  if (!ficha) throw new ErroDaNuvem('not-found', 'Esta ficha não existe mais.')
  const { citacoes, falhas } = await rastroDaPessoa(banco, ator.orgId, fichaId)
  const bloqueios = falhas.length ? frasesDasFalhas(falhas) : bloqueiosDe(citacoes, fichaId)
  if (bloqueios.length) {
    // O que só se tem de resolver antes não apaga nada aos bocados: a ficha ainda pode sair inteira.
    const ficaSemRosto = !falhas.length && citacoes.some(temDeFicar) && (await apagarRosto(contexto, ficha, motivo))
    if (ficaSemRosto) bloqueios.push('O rosto e a foto foram apagados.')
    return { ok: false, bloqueios, apagados: 0, esvaziados: 0, mencoes: 0 }
  }

  const ficam = citacoes.flatMap(({ colecao, caminho, registro: { id: _, ...antes } }) => {
    const campos = tabelaDeAcesso[colecao]?.esvazia
    return campos ? [{ caminho, antes, depois: esvaziar(antes, campos, fichaId) }] : []
  })
  const esvaziados = ficam.filter(({ antes, depois }) => !isDeepStrictEqual(antes, depois))
  const dela = citacoes.filter(
    citacao => (citacao.dela || nuncaFoiAoGoverno(citacao)) && !tabelaDeAcesso[citacao.colecao]?.esvazia,
  )
  // As fichas que esta juntou deixaram os papéis e as mudanças guardados com o id delas.
  const ids = [fichaId, ...(ficha.juntouFichas ?? [])]
  const apontados = new Set([
    ...dela.map(({ registro }) => registro.caminho),
    ...esvaziados.flatMap(({ antes, depois }) => (depois.caminho ? [] : [antes.caminho])),
  ])
  await apagarArquivos(contexto, ids, apontados)
  // Antes dos registros dela: são os perfis que dizem quais eram as contas.
  const perfis = dela.filter(({ colecao }) => colecao === 'usuarios').map(({ registro }) => registro)
  const uids = await contasDaPessoa(
    contexto,
    ids,
    perfis.map(({ id }) => id),
  )
  // Antes das contas e dos registros que a ligam a estes: sem eles já não se acharia o nome.
  const semONome = await semONomePelaConta(banco, ator.orgId, [...ids, ...uids])
  await emLotes(contexto, semONome, (lote, { caminho, antes, depois }) =>
    lote.atualizar(caminho, soOQueMuda(antes, depois)),
  )
  await apagarContas(contexto, uids)
  for (const { antes } of esquecimentos) await antes?.(contexto, { fichas: ids, nomes: perfis.map(({ nome }) => nome) })
  await emLotes(contexto, dela, (lote, { caminho }) => lote.apagar(caminho))
  await emLotes(contexto, esvaziados, (lote, { caminho, antes, depois }) =>
    lote.atualizar(caminho, soOQueMuda(antes, depois)),
  )
  for (const [colecao, campo] of HISTORICOS) {
    const historico = `orgs/${ator.orgId}/${colecao}`
    const entradas = await banco.buscar(historico, { filtros: [[campo, 'in', ids]] })
    await emLotes(contexto, entradas, (lote, { id }) => lote.apagar(`${historico}/${id}`))
  }
  await esvaziarTrilha(contexto, ids)
  for (const { comOHistorico } of esquecimentos) await comOHistorico?.(contexto, ficha)
  for (const { naTransacao } of esquecimentos)
    if (naTransacao) await banco.transacao(t => naTransacao(t, ator.orgId, ficha))
  await banco.transacao(async t => {
    await soltarChaves(t, ator.orgId, 'funcionarios', ficha)
    t.apagar(caminhoDaFicha(ator.orgId, fichaId))
    anotarNaTrilha(t, ator, { acao: 'exclusao', colecao: 'funcionarios', docId: fichaId, antes: ficha, depois: null })
    anotarAcaoNaTrilha(t, ator, {
      colecao: 'funcionarios',
      docId: fichaId,
      alvo: ficha.nome,
      resumo: `Apagou a ficha "${ficha.nome}" com todo o histórico: ${motivo}`,
    })
  })
  const mencoes = citacoes.length - dela.length - esvaziados.length
  return { ok: true, bloqueios: [], apagados: dela.length, esvaziados: esvaziados.length + semONome.length, mencoes }
}
