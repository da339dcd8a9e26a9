/*
 * Works out what an escort mission still lacks before it may leave. pendenciasDaMissao joins the
 * checks on the plan, each vehicle, the chief and the crew, and pendenciasQueSeguram then removes
 * what an emergency release or an authorized reduced crew covers. The two steps meet in the chave:
 * a rule name followed by the id of the person or vehicle, so renaming a key on one side breaks
 * the match. Validity is judged on the day of departure, not on the day of the check.
 */
import { dataBr } from '@/data/base/prazos'
import { type Dia, ehDiaIso } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { type BemDaEscolta, CATEGORIA_DA_ARMA, CATEGORIA_DO_COLETE } from './bemDaEscolta'
import type { Escolta, TripulanteDaEscolta, ViaturaDaEscolta } from './tipos'
import { GUARNICAO_MINIMA } from './vocabulario'

export interface PendenciaDaEscolta {
  /** Diz de que regra é; a de uma pessoa ou de uma viatura leva o id dela no fim. */
  chave: string
  texto: string
  /** Em que lei se apoia, ou "". */
  fonte: string
  /** Alguém do escritório pode assumir a responsabilidade por ela. */
  liberavel: boolean
}

export interface PessoaDaEscolta {
  nome: string
  desligado: boolean
  /** O login do aplicativo de campo, ou "". */
  uid: string
  /**
   * Anything that is not an ISO day, including an empty string, counts as not recorded, which is
   * different from expired.
   */
  cnvValidade: string
  cursoEscoltaValidade: string
  /** Férias, licença ou suspensão no dia: diz-se a quem escolhe a equipe, e não a impede. */
  cuidado?: string | null
}

export interface VeiculoDaEscolta {
  ativo: boolean
  manutencaoAbertas: number
  emUsoPorOutro: boolean
}

/** O que as outras missões do mesmo dia já levam. */
export interface OcupadosNoDia {
  pessoas: ReadonlySet<string>
  bens: ReadonlySet<string>
  veiculos: ReadonlySet<string>
}

/**
 * The lookups are by id, and an id that is absent is reported as a pendency rather than ignored.
 * Leaving out ocupados skips the checks against other missions.
 */
export interface ContextoDaEscolta {
  pessoas: ReadonlyMap<string, PessoaDaEscolta>
  veiculos: ReadonlyMap<string, VeiculoDaEscolta>
  bens: ReadonlyMap<string, BemDaEscolta>
  ocupados?: OcupadosNoDia
}

/** O que a conferência lê da missão: também o rascunho que ainda se preenche. */
export type MissaoAConferir = Pick<
  Escolta,
  | 'saidaPrevista'
  | 'clienteNome'
  | 'carga'
  | 'origem'
  | 'destino'
  | 'ufAutorizada'
  | 'interestadual'
  | 'avisoInterestadualEm'
  | 'viaturas'
  | 'equipe'
>

/** Sem a data da saída, só falta quem não tem validade nenhuma. */
export const SEM_DIA: Dia = '0000-00-00'

/**
 * An unreadable or empty departure becomes SEM_DIA, which sorts before any real date, so every
 * recorded validity passes until a date is chosen.
 */
export const diaDaMissao = ({ saidaPrevista }: Pick<Escolta, 'saidaPrevista'>): Dia =>
  diaNoFuso(saidaPrevista) || SEM_DIA

/** A que atrasou sai com o que vale no dia em que sai: a CNV que venceu à espera já não serve. */
export const comoSaiHoje = <M extends Pick<Escolta, 'saidaPrevista'>>(missao: M, hoje: Dia): M => {
  // A mission planned for 2026-04-08 and checked on 2026-04-10 is copied with 2026-04-10 as its
  // departure. One due today or later, or with no date, is returned as it is. ISO days compare
  // correctly as plain strings.
  const dia = diaDaMissao(missao)
  return dia !== SEM_DIA && dia < hoje ? { ...missao, saidaPrevista: hoje } : missao
}

const DA_AUTORIZACAO = 'Autorização e aviso da escolta — Lei 14.967/2024 e IN 340'
const DA_GUARNICAO = 'Guarnição da escolta — IN 340, art. 139, § 1º'
const DO_MATERIAL = 'Material da escolta — IN 340'
const DO_VIGILANTE = 'Habilitação do vigilante — Lei 14.967/2024 e IN 340'
const DO_REGISTRO_DA_ARMA = 'Registro da arma — IN 340, art. 49, § 13'

const pendencia = (chave: string, texto: string, fonte = '', liberavel = false): PendenciaDaEscolta => ({
  chave,
  texto,
  fonte,
  liberavel,
})

/**
 * The last day counts as valid. The format check has to come first, because the comparison is
 * between strings and a value such as 10/04/2026 would otherwise pass or fail by its characters.
 */
const vale = (validade: string, dia: Dia): boolean => ehDiaIso(validade) && validade >= dia

/**
 * A person missing from the register gets a single pendency, since nothing else can be checked.
 * For the others, all problems are collected rather than stopping at the first.
 */
export function pendenciasDaPessoa(pessoa: PessoaDaEscolta | null | undefined, dia: Dia): PendenciaDaEscolta[] {
  if (!pessoa) return [pendencia('pessoa', 'Pessoa não encontrada no cadastro.')]
  const { nome, desligado, uid, cnvValidade, cursoEscoltaValidade } = pessoa
  const faltas: PendenciaDaEscolta[] = []
  if (desligado) faltas.push(pendencia('desligado', `${nome} foi desligado(a).`))
  if (!uid) faltas.push(pendencia('login', `${nome} não tem login no app de campo.`))
  // Vencido está no papel, e ninguém o libera; o que ninguém lançou pode estar na mão da pessoa.
  const conferir = (chave: string, validade: string, documento: string, vencido: string, semData: string) => {
    if (vale(validade, dia)) return
    // This decides whether the office may waive the pendency: a recorded date that has passed
    // cannot be waived, while a missing one can.
    const temData = ehDiaIso(validade)
    const texto = `${nome}: ${documento} ${temData ? `${vencido} em ${dataBr(validade)}` : semData}.`
    faltas.push(pendencia(chave, texto, DO_VIGILANTE, !temData))
  }
  // The names cnv and curso are the ones a release stores in its chaves, so they must stay the
  // same here and there.
  conferir('cnv', cnvValidade, 'CNV', 'vencida', 'sem validade na ficha')
  conferir('curso', cursoEscoltaValidade, 'curso de escolta', 'vencido', 'não informado na ficha')
  return faltas
}

/**
 * A validity that is present but not an ISO day is printed as typed, so the user can see what
 * needs correcting in the register.
 */
const textoDaValidade = (validade: string): string =>
  validade ? `vencido em ${ehDiaIso(validade) ? dataBr(validade) : validade}` : 'sem validade no cadastro'

/**
 * An id with no matching item ends up here as null or undefined and asks for a choice again. A
 * found item can fail on category, availability and registration at the same time.
 */
export function pendenciasDaArma(arma: BemDaEscolta | null | undefined, dia: Dia): PendenciaDaEscolta[] {
  if (!arma) return [pendencia('arma', 'Escolha a arma.', DO_MATERIAL)]
  const { descricao, categoria, indisponivel, validadeCR } = arma
  const faltas: PendenciaDaEscolta[] = []
  if (categoria !== CATEGORIA_DA_ARMA) faltas.push(pendencia('arma-tipo', `${descricao} não é arma de fogo.`))
  if (indisponivel)
    faltas.push(pendencia('arma-indisp', `${descricao} não está disponível (baixada, perdida ou em manutenção).`))
  // An empty validity fails as well, so a weapon with no recorded CR is held back just like an
  // expired one. Unlike a missing CNV, it cannot be waived.
  if (!vale(validadeCR, dia))
    faltas.push(pendencia('arma-cr', `${descricao}: CR ${textoDaValidade(validadeCR)}.`, DO_REGISTRO_DA_ARMA))
  return faltas
}

/**
 * Follows the same steps as the weapon, but judges the CA instead of the CR.
 */
export function pendenciasDoColete(colete: BemDaEscolta | null | undefined, dia: Dia): PendenciaDaEscolta[] {
  if (!colete) return [pendencia('colete', 'Escolha o colete.', DO_MATERIAL)]
  const { descricao, categoria, indisponivel, validadeCA } = colete
  const faltas: PendenciaDaEscolta[] = []
  if (categoria !== CATEGORIA_DO_COLETE) faltas.push(pendencia('colete-tipo', `${descricao} não é colete balístico.`))
  if (indisponivel) faltas.push(pendencia('colete-indisp', `${descricao} não está disponível.`))
  if (!vale(validadeCA, dia))
    faltas.push(pendencia('colete-ca', `${descricao}: CA ${textoDaValidade(validadeCA)}.`, DO_MATERIAL))
  return faltas
}

function pendenciasDoPlano(missao: MissaoAConferir): PendenciaDaEscolta[] {
  const { clienteNome, carga, origem, destino, ufAutorizada, interestadual, avisoInterestadualEm, viaturas } = missao
  // Each row pairs a condition with the message shown when it is true. Coordinates are compared
  // with null rather than tested for truth, because latitude 0 is a real place.
  const faltas: [falta: boolean, chave: string, texto: string, fonte?: string][] = [
    [diaDaMissao(missao) === SEM_DIA, 'saida', 'Informe a data e a hora da saída.'],
    [!clienteNome, 'cliente', 'Escolha o cliente.'],
    [!carga.descricao, 'carga', 'Diga o que vai ser escoltado.'],
    [origem.lat === null || destino.lat === null, 'lugares', 'Origem e destino precisam estar no mapa.'],
    [
      !ufAutorizada,
      'uf',
      'Informe a UF onde a empresa tem autorização para escolta (a missão começa nela).',
      DA_AUTORIZACAO,
    ],
    [
      interestadual && !avisoInterestadualEm,
      'aviso-uf',
      'Rota para outra UF: registre o aviso à PF, à PRF e às Secretarias de Segurança (1 dia útil antes).',
      DA_AUTORIZACAO,
    ],
    [!viaturas.length, 'viatura', 'Escolha a viatura.', DA_GUARNICAO],
  ]
  // Rows without a source pass undefined, which makes pendencia use its empty default.
  return faltas.filter(([falta]) => falta).map(([, chave, texto, fonte]) => pendencia(chave, texto, fonte))
}

function pendenciasDaViatura(
  { veiculoId, placa }: ViaturaDaEscolta,
  equipe: readonly TripulanteDaEscolta[],
  { veiculos, ocupados }: ContextoDaEscolta,
): PendenciaDaEscolta[] {
  const faltas: PendenciaDaEscolta[] = []
  // The vehicle's id is added to the key here, giving for example guarnicao-v1, the prefix that
  // pendenciasQueSeguram looks for.
  const falta = (chave: string, texto: string, liberavel = false) =>
    faltas.push(pendencia(`${chave}-${veiculoId}`, `${placa}${texto}`, DA_GUARNICAO, liberavel))

  const veiculo = veiculos.get(veiculoId)
  // An inactive or unknown vehicle gets this one message about its condition; maintenance and use
  // are checked only for an active one. The crew checks below run in both cases.
  if (!veiculo?.ativo) falta('viatura', ': viatura inativa ou fora do cadastro.')
  else {
    if (veiculo.manutencaoAbertas > 0) falta('viatura-man', ' está em manutenção.')
    if (veiculo.emUsoPorOutro) falta('viatura-uso', ' está retirada por outra pessoa.')
  }
  if (ocupados?.veiculos.has(veiculoId)) falta('viatura-ocup', ' já está em outra escolta.')

  // An empty vehicle and a short crew are separate cases: the first cannot be waived, while the
  // second is the one vehicle pendency that can.
  const aBordo = equipe.filter(tripulante => tripulante.veiculoId === veiculoId)
  if (!aBordo.length) falta('viatura-vazia', ': ninguém nesta viatura — escolha quem vai nela.')
  else if (aBordo.length < GUARNICAO_MINIMA)
    falta(
      'guarnicao',
      `: guarnição de ${aBordo.length}; a Polícia Federal exige ${GUARNICAO_MINIMA} por viatura na escolta de carga, contando o motorista (IN 340).`,
      true,
    )
  // With a single person aboard the driver is not in doubt, so the question is asked from two
  // people up.
  if (aBordo.length > 1 && !aBordo.some(({ papel }) => papel === 'motorista'))
    falta('motorista', ': escolha quem dirige.')
  return faltas
}

function pendenciasDaEquipe(missao: MissaoAConferir, contexto: ContextoDaEscolta): PendenciaDaEscolta[] {
  const { pessoas, bens, ocupados } = contexto
  const dia = diaDaMissao(missao)
  const nasViaturas = new Set(missao.viaturas.map(({ veiculoId }) => veiculoId))
  // vistos and entregues grow as the loop advances, so a repetition is reported on the second
  // person who brings it, not on the first.
  const vistos = new Set<string>()
  const entregues = new Set<string>()
  const faltas: PendenciaDaEscolta[] = []

  for (const { funcionarioId, nome, veiculoId, armaId, armaDesc, coleteId, coleteDesc } of missao.equipe) {
    const falta = (chave: string, texto: string) => faltas.push(pendencia(`${chave}-${funcionarioId}`, texto))
    // Adds the person's id to keys that the item and person checks return bare: cnv for person f1
    // becomes cnv-f1. Without the suffix, two people's pendencies would share a key and releases
    // would not match.
    const juntar = (achadas: PendenciaDaEscolta[]) =>
      faltas.push(...achadas.map(achada => ({ ...achada, chave: `${achada.chave}-${funcionarioId}` })))

    if (vistos.has(funcionarioId)) falta('dup', `${nome} está duas vezes na equipe.`)
    vistos.add(funcionarioId)
    if (!nasViaturas.has(veiculoId)) falta('sem-viatura', `${nome}: escolha a viatura.`)
    juntar(pendenciasDaPessoa(pessoas.get(funcionarioId), dia))
    if (ocupados?.pessoas.has(funcionarioId)) falta('ocup', `${nome} já está em outra escolta.`)

    juntar(
      armaId ? pendenciasDaArma(bens.get(armaId), dia) : [pendencia('arma', `${nome}: escolha a arma.`, DO_MATERIAL)],
    )
    juntar(
      coleteId
        ? pendenciasDoColete(bens.get(coleteId), dia)
        : [pendencia('colete', `${nome}: escolha o colete.`, DO_MATERIAL)],
    )
    // The test for an empty id is needed because empty ids are also added to entregues below;
    // without it, two people with no weapon yet would be reported as sharing one.
    if (armaId && entregues.has(armaId))
      faltas.push(pendencia(`arma-dup-${armaId}`, `A mesma arma foi dada a duas pessoas (${armaDesc}).`))
    if (coleteId && entregues.has(coleteId))
      faltas.push(pendencia(`colete-dup-${coleteId}`, `O mesmo colete foi dado a duas pessoas (${coleteDesc}).`))
    // Must come after both duplicate checks, or each person would clash with their own equipment.
    entregues.add(armaId).add(coleteId)
    // One message covers both items. Empty ids do not match here, because ocupadosNoDia filters
    // them out of bens.
    if (ocupados?.bens.has(armaId) || ocupados?.bens.has(coleteId))
      falta('bem-ocup', `${nome}: a arma ou o colete já está em outra escolta.`)
  }
  return faltas
}

/** Tudo o que a lei e o cadastro ainda pedem antes da saída, sem contar o que alguém liberou. */
export function pendenciasDaMissao(missao: MissaoAConferir, contexto: ContextoDaEscolta): PendenciaDaEscolta[] {
  const { equipe, viaturas } = missao
  // An empty crew does not ask for a chief, since the vehicle checks already say that nobody is
  // aboard.
  const semChefe = equipe.length > 0 && !equipe.some(({ papel }) => papel === 'chefe')
  return [
    ...pendenciasDoPlano(missao),
    ...viaturas.flatMap(viatura => pendenciasDaViatura(viatura, equipe, contexto)),
    ...(semChefe
      ? [pendencia('chefe', 'Escolha o chefe da equipe (é quem inicia e encerra a missão).', DA_GUARNICAO)]
      : []),
    ...pendenciasDaEquipe(missao, contexto),
  ]
}

type Liberacoes = Pick<Escolta, 'liberacoes' | 'guarnicaoReduzida'>

/** O que de fato segura a saída: sem o que uma liberação de emergência ou a guarnição reduzida já cobrem. */
export function pendenciasQueSeguram(
  pendencias: readonly PendenciaDaEscolta[],
  { liberacoes, guarnicaoReduzida }: Liberacoes,
): PendenciaDaEscolta[] {
  // A release for f1 with the keys cnv and curso covers cnv-f1 and curso-f1, and nobody else's.
  const cobertas = new Set(liberacoes.flatMap(({ funcionarioId, chaves }) => chaves.map(c => `${c}-${funcionarioId}`)))
  // What cannot be waived stays even when its key is covered: if a CNV released as missing is
  // later recorded as expired, cnv-f1 holds the departure again. An authorized reduced crew covers
  // the short crew of every vehicle in the mission, not just one.
  return pendencias.filter(
    ({ chave, liberavel }) =>
      !liberavel || !(cobertas.has(chave) || (guarnicaoReduzida !== null && chave.startsWith('guarnicao-'))),
  )
}
