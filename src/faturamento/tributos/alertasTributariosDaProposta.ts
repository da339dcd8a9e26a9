/*
 * Turns a proposal's job titles, tax regime and municipalities into a list of tax alerts. Titles
 * are reduced to families by familiaDoCargo and municipalities to distinct names. The rules then
 * test those sets together with the regime, and a rule that does not apply leaves a falsy value
 * that is filtered out at the end. Nothing is fetched or stored.
 */
import { familiaDoCargo } from './familias'

export interface AlertaTributario {
  gravidade: 'trava' | 'atencao'
  titulo: string
  detalhe: string
}

interface Proposta {
  cargos: readonly string[]
  simplesNacional?: boolean
  regime?: string
  municipios?: readonly (string | undefined)[]
}

export function alertasTributariosDaProposta({
  cargos,
  simplesNacional,
  regime,
  municipios = [],
}: Proposta): AlertaTributario[] {
  const familias = new Set(cargos.map(familiaDoCargo))
  // An undefined or blank municipality becomes an empty array, which flatMap drops. Trimming comes
  // before the Set, so 'Rio' and ' Rio' count once; names that differ in case or accent still
  // count as separate places.
  const cidades = [...new Set(municipios.flatMap(municipio => municipio?.trim() || []))]
  const vigilanciaNoReal = regime === 'real' && familias.has('vigilancia')
  // The order here is the order the caller receives, with the blocking alert ahead of the
  // cautionary ones.
  const alertas: (AlertaTributario | false | undefined)[] = [
    simplesNacional &&
      familias.has('portaria') && {
        gravidade: 'trava',
        titulo: 'Portaria não entra no Simples Nacional',
        detalhe:
          'A exceção que permite o Simples com cessão de mão de obra vale para vigilância, limpeza e conservação — portaria e zeladoria ficam de fora. Esta proposta tem as duas coisas: ou o porteiro sai, ou o preço dele é calculado no regime comum. Cotar tudo no Simples desclassifica a proposta e não se corrige por diligência.',
      },
    vigilanciaNoReal && {
      gravidade: 'atencao',
      titulo: 'Vigilância é cumulativa mesmo no lucro real',
      detalhe:
        'PIS 0,65% e COFINS 3,00%, não 1,65% e 7,60%. Se o percentual de tributos desta proposta usa a alíquota não cumulativa para o vigilante, o preço está inflado e perde para quem calculou certo.',
    },
    vigilanciaNoReal &&
      familias.has('limpeza') && {
        gravidade: 'atencao',
        titulo: 'Vigilância e limpeza têm PIS/COFINS diferentes nesta proposta',
        detalhe:
          'A exceção cumulativa é só da vigilância. A limpeza, no lucro real, segue o regime não cumulativo — usar uma alíquota só para as duas erra nos dois sentidos.',
      },
    cidades.length > 1 && {
      gravidade: 'atencao',
      titulo: `Postos em ${cidades.length} municípios — o ISS muda`,
      detalhe: `Em vigilância, limpeza e cessão de mão de obra o ISS é devido onde o posto está, não onde fica a sede. ${cidades.join(', ')} podem ter alíquotas entre 2% e 5%, e um percentual único para todos erra em pelo menos um deles.`,
    },
  ]
  return alertas.filter(alerta => !!alerta)
}
