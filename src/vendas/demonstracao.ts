/*
 * Builds the demonstration records of 'oportunidades' from a short fixed list. For each entry,
 * gerar makes an id, opens a draw from that id, takes the phone and the CNPJ from it, and hands
 * the whole to documento; the date passed in becomes abertoEm.
 */
import { cnpjDeExemplo, telefoneDeExemplo } from '@/data/demonstracao/numeros'
import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { criarSorteio } from '@/data/demonstracao/sorteio'
import type { Oportunidade } from './leads/tipos'

type LeadDeExemplo = Pick<Oportunidade, 'nome' | 'cidade' | 'etapa'> & { contato: string; cargo: string }

const LEADS: readonly LeadDeExemplo[] = [
  {
    nome: 'Residencial Vista do Canal',
    cidade: 'Rio de Janeiro',
    etapa: 'Ganhou',
    contato: 'Sílvia Marques',
    cargo: 'Síndica',
  },
  {
    nome: 'Frigorífico Campo Largo Ltda.',
    cidade: 'Duque de Caxias',
    etapa: 'Lead',
    contato: 'Renato Queiroz',
    cargo: 'Gerente de Operações',
  },
]

export const parte: ParteDaDemonstracao = {
  gerar: hoje =>
    LEADS.map(({ contato, cargo, ...lead }, i) => {
      // The id comes from the position in LEADS: index 0 gives lead-01 and index 1 gives lead-02,
      // so an entry put in the middle renumbers those after it.
      const id = `lead-${String(i + 1).padStart(2, '0')}`
      const sorteio = criarSorteio(id)
      // Drawn once and used twice, so the record and its main contact show the same phone.
      const telefone = telefoneDeExemplo(sorteio)
      return documento('oportunidades', {
        ...lead,
        id,
        cnpj: cnpjDeExemplo(sorteio),
        uf: 'RJ',
        abertoEm: hoje,
        contato,
        telefone,
        contatos: [
          { id: 'principal', nome: contato, cargo, telefone, email: `contato.${id}@example.com`, principal: true },
        ],
        atividades: [],
      })
    }),
}
