import { numerosDoCpf } from '@/cadastro/importacao/camposDaPlanilha'
import { estaAtivaEm } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { ehFreelancer } from '@/cadastro/vinculo'
import { palavras, soDigitos } from '@/data/texto/basico'
import { cpfValido } from '@/data/texto/documento'
import { semMascaraDeTelefone } from '@/data/texto/telefone'
import { aplicarPadroesAoSignatario } from '../ajustes/config'
import type { LinhaDaPlanilha } from '../contatos/planilhaDeContatos'
import { celularNormalizado, emailNormalizado } from '../envelope/contatos'
import { nomeDe } from '../envelope/situacao'
import {
  type Capacidades,
  canaisPadraoDaPessoa,
  pessoaDeFora,
  pessoaDoContato,
  pessoaDoFuncionario,
  provasPadraoDaPessoa,
} from '../enviar/pessoaDoEnvio'
import { aplicarPapelDoModelo } from '../enviar/pessoasDoEnvio'
import type { ValoresDaPessoa } from '../modelos/camposDaFicha'
import type { AssinaturasConfig, ContatoDeAssinatura, PapelDoModelo, PessoaDoEnvio } from '../tipos'

export interface DestinatarioEmMassa {
  chave: string
  rotulo: string
  pessoa: PessoaDoEnvio
  /** O que se sabe só desta pessoa, como as colunas da planilha. */
  extras: Readonly<Record<string, string>>
  valores: ValoresDaPessoa
  /** Mostram-se ao lado dela, e não impedem o envio. */
  avisos: string[]
  /** Por que o documento não pode ser para ela. */
  impedimento?: string
}

const PELA_FICHA = 'CPF de colaborador: vai pela ficha (o código vai para o contato do DP)'

/** Pelo primeiro nome, inteiro ou abreviado: há sobrenomes de meia equipe, e quem casa muda o seu. */
function ehOMesmoNome(escrito: string, daFicha: string): boolean {
  const [dela, doCadastro] = [palavras(escrito), palavras(daFicha)]
  const [primeira = ''] = dela
  const [primeiro = ''] = doCadastro
  return dela.includes(primeiro) || doCadastro.includes(primeira) || primeiro.startsWith(primeira)
}

export interface ComoSeMonta {
  config: AssinaturasConfig
  capacidades: Capacidades
  /** O de quem recebe, quando há modelo. */
  papel?: PapelDoModelo
  valoresDe: (pessoa: PessoaDoEnvio) => ValoresDaPessoa
}

/** Como os ajustes e o papel do modelo querem que a pessoa assine. */
export function comPadroesEPapel(
  pessoa: PessoaDoEnvio,
  { config, capacidades, papel }: Omit<ComoSeMonta, 'valoresDe'>,
) {
  const comPadroes = aplicarPadroesAoSignatario(pessoa, config)
  return papel ? aplicarPapelDoModelo(comPadroes, papel, capacidades) : comPadroes
}

/** As fichas pelo CPF, para achar o colaborador que veio noutra lista. De quem saiu e voltou, a do emprego de agora. */
export function fichasPorCpf(fichas: readonly Funcionario[]): ReadonlyMap<string, Funcionario> {
  const noQuadro = fichas.filter(ficha => estaAtivaEm(ficha) && !ehFreelancer(ficha))
  return new Map(
    [...fichas, ...noQuadro].flatMap(ficha => (cpfValido(ficha.cpf) ? [[soDigitos(ficha.cpf), ficha] as const] : [])),
  )
}

export function destinatariosDoLote(como: ComoSeMonta, porCpf: ReadonlyMap<string, Funcionario>) {
  const montar = (
    deQuem: Pick<DestinatarioEmMassa, 'chave' | 'rotulo'> & Partial<Pick<DestinatarioEmMassa, 'extras' | 'avisos'>>,
    pessoa: PessoaDoEnvio,
  ): DestinatarioEmMassa => {
    const pronta = comPadroesEPapel(pessoa, como)
    return { extras: {}, avisos: [], ...deQuem, pessoa: pronta, valores: como.valoresDe(pronta) }
  }

  /** Com a coluna do CPF fora do lugar, cada colaborador receberia o documento de outro. */
  function daFichaDoCpf(deQuem: Parameters<typeof montar>[0], nome: string, ficha: Funcionario): DestinatarioEmMassa {
    const pessoa = pessoaDoFuncionario(ficha, como.capacidades)
    const achado = montar({ ...deQuem, avisos: [PELA_FICHA] }, pessoa)
    if (ehOMesmoNome(nome, pessoa.nome)) return achado
    return { ...achado, impedimento: `na ficha, este CPF é de ${nomeDe(pessoa)}: confira o nome e o CPF` }
  }

  function daFicha(ficha: Funcionario): DestinatarioEmMassa {
    const pessoa = pessoaDoFuncionario(ficha, como.capacidades)
    return montar({ chave: `f:${ficha.id}`, rotulo: nomeDe(pessoa) }, pessoa)
  }

  function doContato(contato: ContatoDeAssinatura): DestinatarioEmMassa {
    const extras: Record<string, string> = contato.cargo ? { cargo: contato.cargo } : {}
    const deQuem = { chave: `c:${contato.id}`, rotulo: contato.nome, extras }
    const ficha = porCpf.get(numerosDoCpf(contato.cpf))
    return ficha
      ? daFichaDoCpf(deQuem, contato.nome, ficha)
      : montar(deQuem, pessoaDoContato(contato, como.capacidades))
  }

  function daLinha({ linha, valores }: LinhaDaPlanilha): DestinatarioEmMassa {
    const { nome = '', email, celular = '' } = valores
    const deQuem = { chave: `l:${linha}`, rotulo: `Linha ${linha} — ${nome}`, extras: valores }
    const cpf = numerosDoCpf(valores.cpf)
    const ficha = porCpf.get(cpf)
    if (ficha) return daFichaDoCpf(deQuem, nome, ficha)
    const temCpf = cpfValido(cpf)
    const contatos = {
      nome: nome.trim(),
      cpf: temCpf ? cpf : '',
      email: emailNormalizado(email) ?? '',
      celular: celularNormalizado(celular) ?? semMascaraDeTelefone(celular),
    }
    const semCpf = { extras: { ...valores, cpf: '' }, avisos: ['O CPF da planilha não confere: vai sem ele'] }
    return montar(
      { ...deQuem, ...(cpf && !temCpf && semCpf) },
      {
        ...pessoaDeFora(),
        ...contatos,
        ...canaisPadraoDaPessoa(contatos, como.capacidades),
        fatores: provasPadraoDaPessoa(contatos),
      },
    )
  }

  return { daFicha, doContato, daLinha }
}
