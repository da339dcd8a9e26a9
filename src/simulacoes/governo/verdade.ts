import type { Dia } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { soDigitos } from '@/data/texto/basico'
import { deFerias, naData, noContrato, type Vida } from '../salarios/mundo'
import { CARGO, CARGO_DE_QUEM_SOBE, CNPJ, FILIAL, sindicatoDe, trabalhaDeNoite } from './empresa'
import type { Engano } from './enganos'
import type { Canceladas } from './ferias'
import { afastamentoNoDia, type Licenca } from './licencas'
import type { Contrato } from './registro'
import type { SaidaRegistada } from './saidas'

/* O que o governo devia saber de cada pessoa: o que aconteceu, pelo que o escritório já sabe. */

export interface Pessoa extends Vida {
  cpf: string
  saida?: SaidaRegistada
  licenca: Licenca | null
  engano: Engano | null
  /** O dia em que sobe de função, e aquele em que se regista. */
  promocao: { desde: Dia; sabe: Dia } | null
  /** Quando passa da matriz à filial. */
  passagem: { desde: Dia; sabe: Dia } | null
  /** As férias que se marcaram, e não houve. */
  canceladas: readonly Canceladas[]
}

const FERIAS = '15'

const jaMudou = (mudanca: Pessoa['promocao'], dia: Dia) => !!mudanca && mudanca.sabe <= hoje() && mudanca.desde <= dia

/** Nulo nos dias em que a pessoa não é da empresa. */
export function verdade(
  { licenca, engano, promocao, passagem, canceladas, ...vida }: Pessoa,
  dia: Dia,
): Contrato | null {
  if (hoje() < vida.registrada) return null
  const jaSeSabe = vida.saida && vida.saida.registada <= hoje()
  if (!noContrato(jaSeSabe ? vida : { admissao: vida.admissao }, dia)) return null
  const posto = naData(vida.posto, dia, hoje())
  const enganado = engano && engano.sabe <= hoje() && hoje() < engano.desfaz && engano.desde <= dia
  const ferias = [...vida.ferias, ...canceladas.filter(({ cancela }) => hoje() < cancela)]
  const salario = enganado ? engano.salario : naData(vida.salario, dia, hoje())
  return {
    Salário: (salario / 100).toFixed(2),
    Cargo: jaMudou(promocao, dia) ? CARGO_DE_QUEM_SOBE : CARGO,
    Local: soDigitos(jaMudou(passagem, dia) ? FILIAL.cnpj : CNPJ),
    Sindicato: sindicatoDe(posto.id),
    Noturno: trabalhaDeNoite(posto) ? 'S' : 'N',
    Afastamento: deFerias({ ferias }, dia) ? FERIAS : afastamentoNoDia(licenca, dia, hoje()),
  }
}

export const ASSUNTOS = ['Emprego', 'Salário', 'Cargo', 'Local', 'Sindicato', 'Noturno', 'Afastamento']

/** O primeiro dia de cada diferença entre o que o governo sabe de uma pessoa e o que devia saber. */
export function diferencas(pessoa: Pessoa, sabe: (dia: Dia) => Contrato | null, dias: readonly Dia[]) {
  const achadas = new Map<string, string>()
  for (const dia of dias) {
    const [devia, dele] = [verdade(pessoa, dia), sabe(dia)]
    const comparar = (assunto: string, agora: unknown, era: unknown) =>
      agora === era || achadas.has(assunto) || achadas.set(assunto, `em ${dia}, ${agora} em vez de ${era}`)
    comparar('Emprego', !!dele, !!devia)
    for (const assunto of devia && dele ? (Object.keys(devia) as (keyof Contrato)[]) : [])
      comparar(assunto, dele![assunto], devia![assunto])
  }
  return achadas
}
