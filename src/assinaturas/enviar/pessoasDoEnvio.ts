import { quantidadeComNome } from '@/data/calendario/textos'
import { cpfValido } from '@/data/texto/documento'
import { aplicarPadroesAoSignatario } from '../ajustes/config'
import { membrosDoGrupo } from '../contatos/contato'
import { maximoDeSignatarios } from '../envelope/constantes'
import { canalDoCodigoDisponivel, canalDoLinkDisponivel } from '../envelope/pedido'
import { assinaPelaEmpresa } from '../envelope/situacao'
import type {
  AssinaturasConfig,
  ContatoDeAssinatura,
  GrupoDeContatos,
  ModeloDeAssinatura,
  PapelDoModelo,
  PessoaDoEnvio,
} from '../tipos'
import { type Capacidades, canaisPadraoDaPessoa, pessoaDoContato, provasPadraoDaPessoa } from './pessoaDoEnvio'

/** A ordem de cada um é o lugar dele na lista. */
export const numerarPessoas = (pessoas: readonly PessoaDoEnvio[]): PessoaDoEnvio[] =>
  pessoas.map((pessoa, i) => (pessoa.ordem === i + 1 ? pessoa : { ...pessoa, ordem: i + 1 }))

/** O que nada diz em contrário: o modelo escolhe como cada papel assina, e a pessoa tem ou não por onde. */
export function aplicarPapelDoModelo(
  pessoa: PessoaDoEnvio,
  papel: PapelDoModelo,
  capacidades: Capacidades,
): PessoaDoEnvio {
  const daPessoa = pessoa.usuarioId ? pessoa : canaisPadraoDaPessoa(pessoa, capacidades)
  const canais = papel.canais.filter(canal => canalDoCodigoDisponivel(pessoa, canal, capacidades).disponivel)
  const soRecebe = papel.papel === 'observador'
  const linkServe = canalDoLinkDisponivel(pessoa, papel.canalDoLink, capacidades).disponivel
  return {
    ...pessoa,
    papel: papel.papel,
    canais: soRecebe ? [] : canais.length ? canais : daPessoa.canais,
    fatores: soRecebe ? [] : papel.fatores.filter(fator => fator !== 'cpf' || cpfValido(pessoa.cpf)),
    canalDoLink: linkServe ? papel.canalDoLink : daPessoa.canalDoLink,
    rubricarTodas: papel.rubricarTodas,
    papelDoModelo: papel.id,
  }
}

interface Entrada {
  pessoa: PessoaDoEnvio
  config: AssinaturasConfig
  capacidades: Capacidades
  /** O papel do modelo que a pessoa preenche, e os do modelo, para ela ficar no lugar dele. */
  papel?: PapelDoModelo
  papeis?: ModeloDeAssinatura['papeis']
}

const SEM_LUGAR = 99

/** Quem preenche um papel toma o lugar de quem o preenchia; sem papel, vai para o fim. */
export function incluirPessoa(
  pessoas: readonly PessoaDoEnvio[],
  { pessoa, config, capacidades, papel, papeis = [] }: Entrada,
): PessoaDoEnvio[] {
  const nova = aplicarPadroesAoSignatario(pessoa, config)
  // Quem ia escolher o colaborador e, antes disso, juntou a assinatura da empresa não pôs uma no lugar do outro.
  if (!papel || (papel.origem === 'empresa') !== assinaPelaEmpresa(pessoa)) return numerarPessoas([...pessoas, nova])
  const lugarDe = (papelId: string | undefined) => {
    const lugar = papeis.findIndex(({ id }) => id === papelId)
    return lugar < 0 ? SEM_LUGAR : lugar
  }
  const outros = pessoas.filter(({ papelDoModelo }) => papelDoModelo !== papel.id)
  const depois = outros.findIndex(({ papelDoModelo }) => papelDoModelo && lugarDe(papelDoModelo) > lugarDe(papel.id))
  return numerarPessoas(
    outros.toSpliced(depois < 0 ? outros.length : depois, 0, aplicarPapelDoModelo(nova, papel, capacidades)),
  )
}

interface EntradaDoGrupo {
  grupo: GrupoDeContatos
  contatos: readonly ContatoDeAssinatura[]
  config: AssinaturasConfig
  capacidades: Capacidades
}

/** Os do grupo que ainda não estão na lista, até o máximo de um documento, e o que dizer dos outros. */
export function incluirGrupo(
  pessoas: readonly PessoaDoEnvio[],
  { grupo, contatos, config, capacidades }: EntradaDoGrupo,
): { pessoas: PessoaDoEnvio[]; nota: string } {
  const doGrupo = membrosDoGrupo(contatos, grupo.id)
  const naLista = new Set(pessoas.map(({ contatoId }) => contatoId))
  const novos = doGrupo.filter(({ id }) => !naLista.has(id))
  const cabem = novos.slice(0, Math.max(0, maximoDeSignatarios - pessoas.length))
  const repetidos = doGrupo.length - novos.length
  const sobram = novos.length - cabem.length
  const frases = [
    !doGrupo.length && `O grupo "${grupo.nome}" não tem ninguém.`,
    repetidos > 0 && `${quantidadeComNome(repetidos, 'já estava', 'já estavam')} na lista.`,
    sobram > 0 &&
      `${sobram} não couberam (máximo de ${maximoDeSignatarios} pessoas por documento — para mais gente, use o Envio em massa).`,
  ]
  const entram = cabem.map(contato => aplicarPadroesAoSignatario(pessoaDoContato(contato, capacidades), config))
  return { pessoas: numerarPessoas([...pessoas, ...entram]), nota: frases.filter(Boolean).join(' ') }
}

const mesmos = (a: readonly string[], b: readonly string[]) =>
  a.length === b.length && a.every(item => b.includes(item))

interface ComoAssina {
  config: AssinaturasConfig
  capacidades: Capacidades
  /** O papel do modelo que a pessoa preenche. */
  papel?: PapelDoModelo
}

/** Os canais e a prova do CPF que ninguém escolheu à mão acompanham o que se digita. */
export function mudarContato(
  pessoa: PessoaDoEnvio,
  mudanca: Partial<Pick<PessoaDoEnvio, 'email' | 'celular' | 'cpf'>>,
  { config, capacidades, papel }: ComoAssina,
): PessoaDoEnvio {
  function comPadroes(quem: PessoaDoEnvio): PessoaDoEnvio {
    const fatores = provasPadraoDaPessoa(quem)
    const padrao = aplicarPadroesAoSignatario({ ...quem, ...canaisPadraoDaPessoa(quem, capacidades), fatores }, config)
    return papel ? aplicarPapelDoModelo(padrao, papel, capacidades) : padrao
  }
  const nova = { ...pessoa, ...mudanca }
  const [antes, agora] = [comPadroes(pessoa), comPadroes(nova)]
  const confirmaOCpf = ({ fatores }: PessoaDoEnvio) => fatores.includes('cpf')
  const cpf = confirmaOCpf(pessoa) === confirmaOCpf(antes) ? confirmaOCpf(agora) : confirmaOCpf(pessoa)
  return {
    ...nova,
    canais: mesmos(pessoa.canais, antes.canais) ? agora.canais : pessoa.canais,
    canalDoLink: pessoa.canalDoLink === antes.canalDoLink ? agora.canalDoLink : pessoa.canalDoLink,
    fatores: [...(cpf ? (['cpf'] as const) : []), ...pessoa.fatores.filter(fator => fator !== 'cpf')],
  }
}
