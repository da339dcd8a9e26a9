import type { MarcaDoPapel } from '@/data/papel/layouts'
import { papeisDaFolhaManual } from '@/ponto/folhaManual/papelDaFolhaManual'
import { cartaDeExemplo } from '../../cartas/cartaDeExemplo'
import { papelDaCarta } from '../../cartas/papelDaCarta'
import { papelMedidaDisciplinar } from '../../papeisDoPessoal/papelMedidaDisciplinar'
import { papelTermoOpcaoVt } from '../../papeisDoPessoal/papelTermoOpcaoVt'
import { papelAvisoDeFerias } from '../../papelAvisoDeFerias'
import { dadosDeExemploDoPonto } from './dadosDeExemploDoPonto'

const PESSOA = {
  nome: 'Ana Ribeiro (exemplo)',
  cpf: '123.456.789-09',
  cargo: 'Vigilante',
  matricula: '000123',
  admissao: '2024-03-04',
}

const empresaDe = (marca: MarcaDoPapel) => ({
  nome: marca.empresa,
  cnpj: '12.345.678/0001-90',
  endereco: 'Rua do Exemplo, 100 — Centro, Rio de Janeiro/RJ',
})
const identidadeDe = (marca: MarcaDoPapel) => ({
  nomeExibicao: marca.empresa,
  corPrimaria: marca.cor ?? '',
  logoDataUrl: marca.logoDataUrl ?? '',
})

/** Os papéis que a Central mostra como eles são, com dados inventados; os outros saem com um miolo de exemplo. */
export const PAPEIS_COM_EXEMPLO: Readonly<Record<string, (marca: MarcaDoPapel) => string>> = {
  'aviso-ferias': marca =>
    papelAvisoDeFerias(
      {
        func: PESSOA,
        inicio: '2026-11-03',
        fim: '2026-11-22',
        diasGozados: 20,
        diasAbono: 10,
        pagarAteISO: '2026-10-30',
        aquisitivoDe: '2025-03-04',
        aquisitivoAte: '2026-03-03',
        empresa: empresaDe(marca),
      },
      marca,
    ),
  'documento-disciplinar': marca =>
    papelMedidaDisciplinar({
      tipo: 'suspensao-3',
      funcionario: PESSOA,
      posto: { nome: 'Posto de exemplo' },
      em: '2026-09-14T22:10:00.000Z',
      relato: 'Deixou o posto antes da chegada da rendição, sem avisar a supervisão.',
      suspensaoDe: '2026-09-16',
      suspensaoAte: '2026-09-18',
      empresa: empresaDe(marca),
      layout: identidadeDe(marca),
    }),
  'termo-opcao-vt': marca =>
    papelTermoOpcaoVt({
      empresa: empresaDe(marca),
      layout: identidadeDe(marca),
      colaborador: PESSOA,
      enderecoResidencial: 'Rua das Flores, 20 — Madureira, Rio de Janeiro/RJ',
      localTrabalho: 'Posto de exemplo',
      trechos: [
        { id: '1', modo: 'trem', descricao: 'Ramal do exemplo', tarifaId: null, tarifaCentavos: 760, viagensDia: 2 },
        { id: '2', modo: 'onibus', descricao: 'Linha 100', tarifaId: null, tarifaCentavos: 470, viagensDia: 2 },
      ],
      tabela: [],
      integracoes: [],
      diasPrevistos: 22,
      emitidoEm: new Date('2026-10-21T15:00:00Z'),
    }),
  'carta-apresentacao': marca => papelDaCarta(cartaDeExemplo(marca.empresa), { marca, vias: true }),
  'folha-ponto-manual': marca =>
    papeisDaFolhaManual(['5x2', '12x36'].map(jornada => dadosDeExemploDoPonto(marca, jornada))),
}
