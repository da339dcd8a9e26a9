/*
 * Converts a stored mission into form state and the form back into what the save action receives,
 * and lists the errors that block saving. Opening a mission pads each crew with vacant seats, and
 * saving drops them again. The check of a draft goes through the same conversion as saving, so
 * both see the same trimmed and filtered data. The password and the follow-up emails are not
 * brought back from the mission; flags record whether a password is stored and whether the email
 * list has arrived.
 */
import { diaNoFuso, horaDoInstante } from '@/data/calendario/fuso'
import { lerEmails } from '@/data/texto/email'
import type { Veiculo } from '@/frota/tipos'
import type { BemDaEscolta } from './bemDaEscolta'
import { normalizarRaio } from './normalizar'
import type { MissaoAConferir, PessoaDaEscolta } from './pendencias'
import type { Escolta, LugarDaEscolta, PapelNaEscolta, PontoDaEscolta, TripulanteDaEscolta } from './tipos'
import { MAX_EMAILS_DO_ACOMPANHAMENTO } from './vocabulario'

export type MembroDaViatura = Pick<TripulanteDaEscolta, 'funcionarioId' | 'papel' | 'armaId' | 'coleteId'>

export interface ViaturaNoFormulario {
  veiculoId: string
  membros: MembroDaViatura[]
}

/**
 * These fields go through copiar in both directions, so adding a name here adds it to the form, to
 * the save data and to both conversions. The satisfies clause rejects a name that Escolta lacks,
 * while as const keeps the literal names that the Pick types need.
 */
const CAMPOS_COPIADOS = [
  'clienteId',
  'clienteNome',
  'carga',
  'origem',
  'destino',
  'pontos',
  'interestadual',
  'observacoes',
  'baixaPeloCliente',
  'avisarClienteNosPontos',
  'confirmacaoFacial',
  'fotoDoRostoNoRelatorio',
] as const satisfies readonly (keyof Escolta)[]

export interface FormularioDeEscolta
  extends Pick<Escolta, (typeof CAMPOS_COPIADOS)[number] | 'ufAutorizada' | 'avisoInterestadualEm'> {
  /**
   * Day and hour on the business clock, kept apart for the two inputs. Both are filled or both are
   * empty; errosDaEscolta refuses one without the other.
   */
  saidaData: string
  saidaHora: string
  viaturas: ViaturaNoFormulario[]
  /** A que se digitou agora; a guardada nunca volta. */
  contraSenha: string
  /**
   * When true, errosDaEscolta accepts an empty contraSenha even if the client gives the sign-off.
   */
  contraSenhaGuardada: boolean
  emailsDoAcompanhamento: string[]
  /** Ao editar, a lista vem depois: sem ela, gravar apagaria a que está guardada. */
  emailsCarregados: boolean
}

/** O que a ação "salvar" recebe. */
export interface DadosDaEscolta
  extends Pick<
    Escolta,
    (typeof CAMPOS_COPIADOS)[number] | 'ufAutorizada' | 'avisoInterestadualEm' | 'saidaPrevista' | 'viaturas'
  > {
  /**
   * Flat, unlike the form: each member carries the vehicle they ride in instead of being nested
   * under it.
   */
  equipe: (MembroDaViatura & { veiculoId: string })[]
  /**
   * Left out when nothing was typed, so that a blank field is not sent as a new password. The
   * emails are likewise left out until loaded, but a loaded list is sent even when empty.
   */
  contraSenha?: string
  emailsDoAcompanhamento?: string[]
}

/**
 * An empty funcionarioId is what marks a seat as vacant; saving filters on it.
 */
const vaga = (papel: PapelNaEscolta): MembroDaViatura => ({ funcionarioId: '', papel, armaId: '', coleteId: '' })

/** As vagas de uma viatura; o chefe vai na primeira. */
const vagasDaViatura = (primeira: boolean): MembroDaViatura[] => [
  vaga('motorista'),
  vaga(primeira ? 'chefe' : 'vigilante'),
  vaga('vigilante'),
  vaga('vigilante'),
]

export const viaturaVazia = (primeira: boolean): ViaturaNoFormulario => ({
  veiculoId: '',
  membros: vagasDaViatura(primeira),
})

/**
 * A function and not a shared constant, so origin, destination and each point get their own
 * object.
 */
const lugarVazio = (): LugarDaEscolta => ({ nome: '', endereco: '', lat: null, lng: null })

export const pontoVazio = (id: string): PontoDaEscolta => ({
  ...lugarVazio(),
  id,
  previstoMin: null,
  raioM: normalizarRaio(null),
})

/**
 * Used for a new mission and for a stored one whose ufAutorizada is empty.
 */
const UF_DA_CASA = 'RJ'

/**
 * A new mission has no stored emails to lose, so emailsCarregados starts true and even an empty
 * list is sent.
 */
export const formularioVazioDeEscolta = (): FormularioDeEscolta => ({
  clienteId: '',
  clienteNome: '',
  carga: { descricao: '', nota: '', apolice: '' },
  origem: lugarVazio(),
  destino: lugarVazio(),
  pontos: [],
  saidaData: '',
  saidaHora: '',
  ufAutorizada: UF_DA_CASA,
  interestadual: false,
  avisoInterestadualEm: '',
  viaturas: [viaturaVazia(true)],
  observacoes: '',
  baixaPeloCliente: false,
  contraSenha: '',
  contraSenhaGuardada: false,
  avisarClienteNosPontos: true,
  confirmacaoFacial: false,
  fotoDoRostoNoRelatorio: false,
  emailsDoAcompanhamento: [],
  emailsCarregados: true,
})

/**
 * The copy is shallow: nested values such as carga and pontos are still the source's own objects,
 * so edits to the form must replace them instead of changing them in place.
 */
const copiar = <O extends Pick<Escolta, (typeof CAMPOS_COPIADOS)[number]>>(de: O) =>
  Object.fromEntries(CAMPOS_COPIADOS.map(campo => [campo, de[campo]])) as Pick<O, (typeof CAMPOS_COPIADOS)[number]>

export function formularioDaEscolta(escolta: Escolta): FormularioDeEscolta {
  const viaturas = escolta.viaturas.map(({ veiculoId }, i) => {
    // Seats are filled by count, not by role: two stored members leave only the last two vigilante
    // seats to add, and a crew of four or more gets none.
    const membros = escolta.equipe
      .filter(tripulante => tripulante.veiculoId === veiculoId)
      .map(({ funcionarioId, papel, armaId, coleteId }) => ({ funcionarioId, papel, armaId, coleteId }))
    return { veiculoId, membros: [...membros, ...vagasDaViatura(i === 0).slice(membros.length)] }
  })
  // A mission whose client gives the sign-off counts as having a password, so editing it does not
  // demand one again. The notice date keeps its first ten characters, the day of an ISO instant.
  return {
    ...copiar(escolta),
    saidaData: diaNoFuso(escolta.saidaPrevista),
    saidaHora: horaDoInstante(escolta.saidaPrevista),
    ufAutorizada: escolta.ufAutorizada || UF_DA_CASA,
    avisoInterestadualEm: escolta.avisoInterestadualEm.slice(0, 10),
    viaturas: viaturas.length ? viaturas : [viaturaVazia(true)],
    contraSenha: '',
    contraSenhaGuardada: escolta.temContraSenha || escolta.baixaPeloCliente,
    emailsDoAcompanhamento: [],
    emailsCarregados: false,
  }
}

/** "AAAA-MM-DDTHH:MM", no relógio do negócio; sem a hora, só o dia. */
export const juntarSaida = (dia: string, hora: string): string => (dia && hora ? `${dia}T${hora}` : dia)

/**
 * Generic so that a point keeps its id, radius and expected time, and not just the fields of a
 * place.
 */
const lugarAparado = <L extends LugarDaEscolta>(lugar: L): L => ({
  ...lugar,
  nome: lugar.nome.trim(),
  endereco: lugar.endereco.trim(),
})

/**
 * The entries are joined and read again as one text, then cut to the maximum; addresses beyond it
 * are dropped without an error.
 */
const normalizarEmailsDoAcompanhamento = (emails: readonly string[]): string[] =>
  lerEmails(emails.join(' ')).emails.slice(0, MAX_EMAILS_DO_ACOMPANHAMENTO)

type VeiculosPorId = ReadonlyMap<string, Pick<Veiculo, 'placa' | 'modelo'>>

export function dadosParaSalvarEscolta(formulario: FormularioDeEscolta, veiculosPorId: VeiculosPorId): DadosDaEscolta {
  const { carga, pontos, contraSenha, emailsCarregados, emailsDoAcompanhamento } = formulario
  // A vehicle not yet chosen is dropped together with its crew, which is why errosDaEscolta
  // refuses people seated in one.
  const comCarro = formulario.viaturas.filter(({ veiculoId }) => veiculoId)
  // The copied fields come first so that the cleaned ones below replace them. An expected time of
  // 12.6 becomes 13 and a negative one null; ' rj ' becomes 'RJ'. Turning off interestadual clears
  // its notice date, and the face photo goes into the report only with facial confirmation on.
  return {
    ...copiar(formulario),
    clienteNome: formulario.clienteNome.trim(),
    carga: { descricao: carga.descricao.trim(), nota: carga.nota.trim(), apolice: carga.apolice.trim() },
    origem: lugarAparado(formulario.origem),
    destino: lugarAparado(formulario.destino),
    pontos: pontos.map(ponto => ({
      ...lugarAparado(ponto),
      raioM: normalizarRaio(ponto.raioM),
      previstoMin: ponto.previstoMin !== null && ponto.previstoMin >= 0 ? Math.round(ponto.previstoMin) : null,
    })),
    saidaPrevista: juntarSaida(formulario.saidaData, formulario.saidaHora),
    ufAutorizada: formulario.ufAutorizada.trim().toUpperCase().slice(0, 2),
    avisoInterestadualEm: formulario.interestadual ? formulario.avisoInterestadualEm : '',
    viaturas: comCarro.map(({ veiculoId }) => {
      // A vehicle absent from the map is still saved, with empty plate and name.
      const { placa = '', modelo = '' } = veiculosPorId.get(veiculoId) ?? {}
      return { veiculoId, placa, nome: modelo }
    }),
    equipe: comCarro.flatMap(({ veiculoId, membros }) =>
      membros
        .filter(({ funcionarioId }) => funcionarioId)
        .map(({ funcionarioId, papel, armaId, coleteId }) => ({ funcionarioId, veiculoId, papel, armaId, coleteId })),
    ),
    observacoes: formulario.observacoes.trim(),
    fotoDoRostoNoRelatorio: formulario.confirmacaoFacial && formulario.fotoDoRostoNoRelatorio,
    ...(contraSenha.trim() && { contraSenha: contraSenha.trim() }),
    ...(emailsCarregados && { emailsDoAcompanhamento: normalizarEmailsDoAcompanhamento(emailsDoAcompanhamento) }),
  }
}

/**
 * People are looked up by funcionarioId; bens serves both weapons and vests, by armaId and
 * coleteId.
 */
interface Cadastros {
  pessoas: ReadonlyMap<string, PessoaDaEscolta>
  bens: ReadonlyMap<string, BemDaEscolta>
}

/** A equipe como se grava, com o que os cadastros dizem de cada um. */
export const completarEquipe = (
  equipe: DadosDaEscolta['equipe'],
  { pessoas, bens }: Cadastros,
): TripulanteDaEscolta[] =>
  equipe.map(tripulante => ({
    ...tripulante,
    uid: pessoas.get(tripulante.funcionarioId)?.uid ?? '',
    nome: pessoas.get(tripulante.funcionarioId)?.nome ?? 'Pessoa fora do cadastro',
    armaDesc: bens.get(tripulante.armaId)?.descricao ?? '',
    coleteDesc: bens.get(tripulante.coleteId)?.descricao ?? '',
  }))

/** Os logins em cujo telefone a missão aparece. */
export const uidsDaGuarnicao = (equipe: readonly Pick<TripulanteDaEscolta, 'uid'>[]): string[] => [
  ...new Set(equipe.flatMap(({ uid }) => uid || [])),
]

/**
 * Nothing is written here: the unsaved form takes the shape it would be saved in, and the crew
 * then gains uid, name and descriptions from the registers.
 */
export function rascunhoParaConferir(
  formulario: FormularioDeEscolta,
  cadastros: Cadastros,
  veiculosPorId: VeiculosPorId,
): MissaoAConferir {
  const dados = dadosParaSalvarEscolta(formulario, veiculosPorId)
  return { ...dados, equipe: completarEquipe(dados.equipe, cadastros) }
}

/**
 * Counted after trimming, so ' abc ' has 3 characters and is refused. An empty field is not too
 * short; it is refused only when the client gives the sign-off and no password is stored.
 */
export const MINIMO_DA_CONTRA_SENHA = 4

/** O que não deixa nem guardar o rascunho; o resto são pendências, que se resolvem depois. */
export const errosDaEscolta = (formulario: FormularioDeEscolta) => ({
  clienteId: !formulario.clienteId && 'Escolha o cliente.',
  saidaData: !formulario.saidaData && !!formulario.saidaHora && 'Informe o dia da saída.',
  saidaHora: !!formulario.saidaData && !formulario.saidaHora && 'Informe a hora da saída.',
  viaturas:
    formulario.viaturas.some(({ veiculoId, membros }) => !veiculoId && membros.some(m => m.funcionarioId)) &&
    'Escolha a viatura de quem já está na equipe.',
  contraSenha:
    formulario.contraSenha.trim().length > 0 && formulario.contraSenha.trim().length < MINIMO_DA_CONTRA_SENHA
      ? `A contra-senha precisa ter pelo menos ${MINIMO_DA_CONTRA_SENHA} caracteres.`
      : formulario.baixaPeloCliente &&
        !formulario.contraSenhaGuardada &&
        !formulario.contraSenha.trim() &&
        'Escreva a contra-senha com que o cliente dá a baixa.',
})
