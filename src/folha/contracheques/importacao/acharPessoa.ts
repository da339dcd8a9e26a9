import { naEmpresaDoMes } from '@/cadastro/contrato/empresaDeOrigem'
import { leitorDaEmpresa } from '@/cadastro/empresas/leitorDaEmpresa'
import type { Empresa, Funcionario } from '@/cadastro/tipos'
import type { Mes } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { normalizarTexto, primeiroNome, soDigitos } from '@/data/texto/basico'
import { limparDocumento } from '@/data/texto/documento'
import type { ReciboImportado } from './tipos'

export interface CadastrosDaImportacao {
  fichas: readonly Funcionario[]
  empresas: readonly Empresa[]
  /** A dos recibos que não trazem CNPJ; vazia, vale a da ficha. */
  empresaId?: string
}

export interface PessoaAchada {
  ficha: Funcionario
  empresa: Empresa
  avisos: string[]
}

const semZeros = (matricula: unknown) => normalizarTexto(matricula).replace(/^0+/, '')

/** A de agora, e as que a pessoa teve nas empresas e nos contratos de antes. */
const matriculasDe = ({ matricula, empresasAnteriores = [], contratosAnteriores = [] }: Funcionario) => [
  ...new Set([{ matricula }, ...empresasAnteriores, ...contratosAnteriores].map(uma => semZeros(uma.matricula))),
]

/** A que se sabe que a pessoa tinha na empresa desse mês: a de agora pode ser só da nova. */
const matriculaNoMes = ({ matricula, empresasAnteriores = [] }: Funcionario, mes: Mes): string => {
  const deEntao = empresasAnteriores.find(({ ate }) => mes <= ate)
  return semZeros(deEntao ? deEntao.matricula : matricula)
}

/** Cada pista só vale se alguém sobra: quem foi readmitido, ou está em duas empresas, tem mais de uma ficha. */
const afunilar = (fichas: Funcionario[], pistas: ((ficha: Funcionario) => boolean)[]) =>
  pistas.reduce((restam, pista) => (restam.some(pista) ? restam.filter(pista) : restam), fichas)

/** Pelo CPF, ou pela empresa e a matrícula; o nome só confirma. Um texto é o motivo de não ter achado. */
export function procuradorDePessoas({ fichas, empresas, empresaId = '' }: CadastrosDaImportacao) {
  const empresaDe = leitorDaEmpresa(empresas)
  const porCpf = agruparPor(fichas, ({ cpf }) => soDigitos(cpf))
  const porMatricula = agruparPor(
    fichas.flatMap(ficha => matriculasDe(ficha).map(matricula => ({ ficha, matricula }))),
    ({ matricula }) => matricula,
  )

  return (recibo: ReciboImportado): PessoaAchada | string => {
    const cpf = soDigitos(recibo.cpf)
    const cnpj = limparDocumento(recibo.cnpj)
    const matricula = semZeros(recibo.matricula)
    const empresaNoMes = (ficha: Funcionario) => empresaDe(naEmpresaDoMes(ficha, recibo.competencia))
    const dita = cnpj ? empresas.find(empresa => limparDocumento(empresa.cnpj) === cnpj)?.id : empresaDe({ empresaId })
    if (dita === undefined) return `O CNPJ ${recibo.cnpj} não é de nenhuma das suas empresas.`
    const peloCpf = cpf ? porCpf.get(cpf) : undefined
    if (!cpf && !dita) return 'Sem CPF no arquivo: escolha a empresa, para procurar pela matrícula.'
    const doArquivo = normalizarTexto(recibo.nome)
    const pelaMatricula = ((matricula && dita && porMatricula.get(matricula)) || [])
      .map(({ ficha }) => ficha)
      .filter(achada => empresaNoMes(achada) === dita && (!cpf || !soDigitos(achada.cpf)))
    const [ficha, outra] = afunilar(peloCpf ?? pelaMatricula, [
      achada => empresaNoMes(achada) === dita,
      achada => !!matricula && matriculasDe(achada).includes(matricula),
      achada => !!recibo.admissao && achada.admissao === recibo.admissao,
      // O número que a pessoa ganhou na empresa nova pode ser o de outra na antiga.
      achada => !peloCpf && normalizarTexto(achada.nome) === doArquivo,
      achada => !!matricula && matriculaNoMes(achada, recibo.competencia) === matricula,
    ])
    if (!ficha) return `Ninguém no cadastro tem ${cpf ? 'este CPF' : 'esta matrícula nesta empresa'}.`
    if (outra) return 'Mais de uma ficha serve a este recibo: confira a matrícula no cadastro.'
    const daFicha = normalizarTexto(ficha.nome)
    if (!peloCpf && primeiroNome(doArquivo) !== primeiroNome(daFicha))
      return `No cadastro, a matrícula ${recibo.matricula} é de ${ficha.nome}.`
    const empresa = empresas.find(({ id }) => id === (dita || empresaNoMes(ficha)))
    if (!empresa) return 'A ficha não diz de que empresa a pessoa é.'
    const avisos = [
      !peloCpf && 'Achado pela matrícula, sem conferir o CPF.',
      doArquivo !== daFicha && `No cadastro o nome é ${ficha.nome}.`,
      empresa.id !== empresaNoMes(ficha) && 'No cadastro a pessoa está em outra empresa.',
    ]
    return { ficha, empresa, avisos: avisos.filter(aviso => aviso !== false) }
  }
}
