/*
 * Generates the demonstration suppliers, one document for each key of `FORNECEDORES`. The name,
 * the category and the kind of Pix key come from that table, the documents and telephone from a
 * draw created with the supplier's id, and the certificates from day offsets applied to the given
 * day, so their states stay the same whenever the data is generated.
 */
import { FORNECEDORES, type FornecedorDeExemplo, fornecedorDeExemplo } from '@/cadastro/demonstracao/fornecedores'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { cnpjDeExemplo, cpfDeExemplo, telefoneDeExemplo } from '@/data/demonstracao/numeros'
import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { criarSorteio, type Sorteio } from '@/data/demonstracao/sorteio'
import type { Fornecedor } from './tipos'

const chaveAleatoria = ({ digitos }: Sorteio) =>
  `a${digitos(6)}f-${digitos(3)}c-4${digitos(3)}-b${digitos(3)}-e${digitos(11)}`

/** Em quantos dias vence cada certidão exigida; "" é a que veio sem data, e nulo, a que nunca veio. */
const CERTIDOES: Partial<Record<FornecedorDeExemplo, Record<string, number | '' | null>>> = {
  uniformes: { federal: 140, fgts: 24, trabalhista: 160 },
  epi: { federal: 95, estadual: 50 },
  limpeza: { federal: 120, fgts: 6 },
  calcados: { federal: -12, trabalhista: 75 },
  oficina: { municipal: '' },
  eletricista: { trabalhista: null },
}

/**
 * On 2026-05-01, an offset of 6 gives 2026-05-07 and -12 gives 2026-04-19. A null offset leaves
 * the type required but without a document, while '' keeps the document with an empty date. A
 * supplier not in the table gets two empty lists.
 */
function certidoes(qual: FornecedorDeExemplo, hoje: Dia) {
  const exigidas = Object.entries(CERTIDOES[qual] ?? {})
  return {
    documentosExigidos: exigidas.map(([id]) => id),
    documentos: exigidas.flatMap(([id, dias]) =>
      dias === null ? [] : { id, validade: dias === '' ? '' : somarDias(hoje, dias) },
    ),
  }
}

function fornecedor(qual: FornecedorDeExemplo, hoje: Dia): Fornecedor {
  const [nome, categoriaId, chave] = FORNECEDORES[qual]
  const { fornecedorId: id } = fornecedorDeExemplo(qual)
  const sorteio = criarSorteio(id)
  const cnpj = cnpjDeExemplo(sorteio)
  const telefone = telefoneDeExemplo(sorteio)
  const email = `financeiro@${qual}.example`
  // Each kind of key is prepared and `chave` picks one, so a CNPJ, telephone or email key matches
  // the same field of the record.
  const chaves = { cnpj, telefone, email, cpf: cpfDeExemplo(sorteio), aleatoria: chaveAleatoria(sorteio), nenhuma: '' }
  return {
    id,
    nome,
    cnpj,
    telefone,
    email,
    chavePix: chaves[chave],
    categoriasIds: [categoriaId],
    prazoPagamentoDias: sorteio.um([15, 28, 30]),
    ...certidoes(qual, hoje),
    ativo: true,
  }
}

export const parte: ParteDaDemonstracao = {
  gerar: hoje =>
    (Object.keys(FORNECEDORES) as FornecedorDeExemplo[]).map(qual => documento('fornecedores', fornecedor(qual, hoje))),
}
