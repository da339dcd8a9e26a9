import type { MudancaDeContrato } from '@/cadastro/contrato/tipos'
import { estaAtiva } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { criarSorteio, type Sorteio } from '@/data/demonstracao/sorteio'

const CASA_PARA_AUMENTO = 200

/** Um aumento de uns meses atrás, ou da semana passada, que ainda espera ir ao governo. */
function aumentoDeExemplo(sorteio: Sorteio, hoje: Dia, salario: number): MudancaDeContrato {
  const aPartirDe = somarDias(hoje, -(sorteio.chance(0.3) ? sorteio.inteiro(1, 7) : sorteio.inteiro(40, 180)))
  return {
    aPartirDe,
    muda: { salarioCentavos: salario },
    antes: { salarioCentavos: Math.round((salario * 0.94) / 100) * 100 },
    motivo: 'outro',
    motivoTexto: 'Aumento por mérito',
    porNome: 'Rosana Teixeira',
    em: `${aPartirDe}T14:05:00.000Z`,
  }
}

/** Os aumentos vêm cedo, porque a folha os lê; os eventos das pessoas estão em "esocial/admissao". */
export const parte: ParteDaDemonstracao = {
  depoisDe: ['cadastro'],
  gerar(hoje, acervo) {
    const empregados = acervo<Funcionario>('funcionarios').filter(p => p.admissao && p.salarioCentavos && estaAtiva(p))
    return empregados.flatMap(pessoa => {
      const sorteio = criarSorteio(`esocial ${pessoa.id}`)
      // Os valores que os percursos da folha esperam dependem de quem o sorteio escolhe a partir deste ponto.
      sorteio.digitos(19)
      const veterano = pessoa.admissao! < somarDias(hoje, -CASA_PARA_AUMENTO)
      if (!veterano || !sorteio.chance(0.2)) return []
      const aumento = aumentoDeExemplo(sorteio, hoje, pessoa.salarioCentavos!)
      return documento('funcionarios', { id: pessoa.id, vigenciasContratuais: [aumento] })
    })
  },
}
