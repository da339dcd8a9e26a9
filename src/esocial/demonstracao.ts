import { estaAtiva } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { criarSorteio, type Sorteio } from '@/data/demonstracao/sorteio'
import type { MudancaDeContrato } from '@/folha/tipos'
import type { EventoEsocial } from './tipos'

const noRelogio = (dia: Dia, hora: string) => `${dia}T${hora}:00.000Z`

function eventoDeExemplo(
  sorteio: Sorteio,
  { id, empresaId, nome }: Funcionario,
  evento: Pick<EventoEsocial, 'codigo' | 'situacao' | 'entrada'> & { dia: Dia },
): EventoEsocial {
  const { dia, codigo, ...resto } = evento
  const aceito = evento.situacao === 'aceito'
  return {
    id: `esocial-${id.slice(7)}-${codigo.slice(2)}`,
    ...resto,
    codigo,
    ambiente: 'falso',
    empresaId,
    competencia: dia.slice(0, 7),
    referencia: { tipo: 'pessoa', funcionarioId: id },
    rotulo: nome,
    versao: 1,
    criadoEm: noRelogio(dia, '13:10'),
    ...(aceito && { aceitoEm: noRelogio(dia, '13:42'), recibo: `1.1.${sorteio.digitos(19)}` }),
  }
}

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
    em: noRelogio(aPartirDe, '14:05'),
  }
}

export const parte: ParteDaDemonstracao = {
  depoisDe: ['cadastro'],
  gerar(hoje, acervo) {
    const empregados = acervo<Funcionario>('funcionarios').filter(p => p.admissao && p.salarioCentavos && estaAtiva(p))
    return empregados.flatMap(pessoa => {
      const sorteio = criarSorteio(`esocial ${pessoa.id}`)
      const admissao = eventoDeExemplo(sorteio, pessoa, { codigo: 'S-2200', situacao: 'aceito', dia: pessoa.admissao! })
      const veterano = pessoa.admissao! < somarDias(hoje, -CASA_PARA_AUMENTO)
      if (!veterano || !sorteio.chance(0.2)) return [documento('esocial_eventos', admissao)]
      const aumento = aumentoDeExemplo(sorteio, hoje, pessoa.salarioCentavos!)
      const mudanca = eventoDeExemplo(sorteio, pessoa, {
        codigo: 'S-2206',
        situacao: aumento.aPartirDe < somarDias(hoje, -7) ? 'aceito' : 'rascunho',
        entrada: { dtAlteracao: aumento.aPartirDe },
        dia: aumento.aPartirDe,
      })
      return [
        documento('esocial_eventos', admissao),
        documento('esocial_eventos', mudanca),
        documento('funcionarios', { id: pessoa.id, vigenciasContratuais: [aumento] }),
      ]
    })
  },
}
