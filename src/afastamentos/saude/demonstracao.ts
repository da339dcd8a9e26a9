/*
 * Produces the made-up health register for the demonstration: places of care and the professionals
 * who work in them. Both lists go through the same normalisers the register exports, then become
 * documents of one collection. It runs after the `cadastro` part, since it reads the companies
 * from `acervo`.
 */
import { somarMeses } from '@/data/calendario/dias'
import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import {
  COLECAO_CADASTROS_SAUDE,
  normalizarLocalDeAtendimento,
  normalizarProfissional,
} from './cadastros/cadastroDeSaude'

/**
 * The ids in the first column are what the professionals below cite as their workplaces, so
 * changing one means changing both lists. The last column may be null.
 */
const LOCAIS = [
  ['local-upa', 'UPA Jardim das Acácias', 'upa', 'Rio de Janeiro', '9900011'],
  ['local-hospital', 'Hospital Vale Sereno', 'hospital', 'Rio de Janeiro', '9900022'],
  ['local-ubs', 'Clínica da Família Morro Azul', 'ubs', 'Duque de Caxias', '9900033'],
  ['local-consultorio', 'Consultório Sorriso da Praia', 'consultorio', 'Niterói', null],
  ['local-ocupacional', 'Boa Jornada Saúde Ocupacional', 'medicina-trabalho', 'Rio de Janeiro', '9900044'],
] as const

/**
 * The last column lists place ids and may be empty, as for the psychiatrist. The specialty text
 * also decides who receives the company links.
 */
const PROFISSIONAIS = [
  ['Helena Prado Vasconcelos', 'CRM', '990101', 'Clínica médica', ['local-upa', 'local-hospital']],
  ['Otávio Lacerda Pimenta', 'CRM', '990202', 'Ortopedia', ['local-hospital']],
  ['Marina Siqueira Toledo', 'CRM', '990303', 'Medicina do trabalho', ['local-ocupacional']],
  ['Caetano Furtado Neves', 'CRM', '990404', 'Psiquiatria', []],
  ['Yolanda Ibarra Quintana', 'RMS', '9905050', 'Saúde da família', ['local-ubs']],
  ['Bento Valadares Rocha', 'CRO', '99606', 'Endodontia', ['local-consultorio']],
  ['Lívia Arruda Monteiro', 'CREFITO', '99707F', 'Fisioterapia', ['local-hospital']],
] as const

export const parte: ParteDaDemonstracao = {
  depoisDe: ['cadastro'],
  gerar(hoje, acervo) {
    // One open-ended link per company, starting 30 months before `hoje`; with no companies the
    // list is empty.
    const pcmso = acervo('empresas').map(({ id }) => ({ empresaId: id, de: somarMeses(hoje, -30), ate: null }))
    const locais = LOCAIS.map(([id, nome, tipo, cidade, cnes]) => ({
      id,
      ...normalizarLocalDeAtendimento({ nome, tipo, cidade, cnes, uf: 'RJ' }).local,
    }))
    // Only the row whose specialty is exactly "Medicina do trabalho" gets the links. The `!`
    // expects every row to pass the normaliser, so a new row must be valid.
    const profissionais = PROFISSIONAIS.map(
      ([nome, conselho, numero, especialidade, onde]) =>
        normalizarProfissional({
          nome,
          conselho,
          numero,
          especialidade,
          uf: 'RJ',
          locais: [...onde],
          pcmso: especialidade === 'Medicina do trabalho' ? pcmso : [],
        }).profissional!,
    )
    return [...locais, ...profissionais].map(cadastro => documento(COLECAO_CADASTROS_SAUDE, cadastro))
  },
}
