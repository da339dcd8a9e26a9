import { agruparPor } from '@/data/empresa/agruparPor'
import { palavras } from '@/data/texto/basico'
import { limparDocumento, raizDoDocumento } from '@/data/texto/documento'
import { comecoAparece, documentoDoMemo, nomeAparece, nomesNoTexto, palavrasQueDistinguem, partesDoNome } from './memo'
import type { SobreOTitulo } from './razoes'
import type { FuncionarioDaLinha, LinhaLida } from './tipos'

/** Quem o banco pode nomear numa linha: um cliente, um fornecedor ou uma empresa da casa. */
export interface Cadastrado {
  nome: string
  documento?: string
  clienteId?: string
  /** Só as da casa. */
  empresaId?: string
}

/** Quem não tem documento fica junto, sem chave: acha-se pelo nome. */
export type PorDocumento = ReadonlyMap<string, readonly Cadastrado[]>

export const porDocumento = (cadastrados: readonly Cadastrado[]): PorDocumento =>
  agruparPor(cadastrados, ({ documento }) => raizDoDocumento(documento))

export interface Cadastro {
  id: string
  nome: string
  cnpj?: string
}

export const quemSeConhece = (clientes: readonly Cadastro[], fornecedores: readonly Cadastro[]): PorDocumento =>
  porDocumento([
    ...clientes.map(({ id, nome, cnpj }) => ({ nome, documento: cnpj, clienteId: id })),
    ...fornecedores.map(({ nome, cnpj }) => ({ nome, documento: cnpj })),
  ])

const jaJuntos = new WeakMap<PorDocumento, { empresas: readonly Cadastro[]; todos: PorDocumento }>()

/** O mesmo cadastro dá sempre o mesmo resultado: com ele fica guardado quem cada texto do banco nomeia. */
export function comAsEmpresas(cadastrados: PorDocumento, empresas: readonly Cadastro[]): PorDocumento {
  if (jaJuntos.get(cadastrados)?.empresas !== empresas) {
    const daCasa = empresas.map(({ id, nome, cnpj }) => ({ nome, documento: cnpj, empresaId: id }))
    jaJuntos.set(cadastrados, { empresas, todos: porDocumento([...daCasa, ...[...cadastrados.values()].flat()]) })
  }
  return jaJuntos.get(cadastrados)!.todos
}

/** Em ordem de nome, os que começam igual ficam seguidos: há centenas de "Condomínio Edifício", e não se leem todos. */
function procuradorDeNomes(cadastrados: PorDocumento) {
  const lidos = [...cadastrados.values()].flat().map(um => ({ um, nome: partesDoNome(um.nome).join(' ') }))
  const porNome = agruparPor(lidos, ({ nome }) => nome)
  const nomes = [...porNome.keys()].filter(Boolean).sort()
  function queComecam(comeco: string): string[] {
    let [de, ate] = [0, nomes.length]
    while (de < ate) {
      const meio = (de + ate) >> 1
      if (nomes[meio]! < comeco) de = meio + 1
      else ate = meio
    }
    let fim = de
    while (nomes[fim]?.startsWith(comeco)) fim++
    return nomes.slice(de, fim)
  }
  const achar = (memo: string): readonly Cadastrado[] => {
    for (const { nome, cortado } of nomesNoTexto(memo)) {
      const quais = cortado ? queComecam(nome) : porNome.has(nome) ? [nome] : []
      if (quais[0]) return quais.flatMap(qual => porNome.get(qual)!.map(({ um }) => um))
    }
    return []
  }
  const achados = new Map<string, readonly Cadastrado[]>()
  return (memo: string): readonly Cadastrado[] => {
    if (!achados.has(memo)) achados.set(memo, achar(memo))
    return achados.get(memo)!
  }
}

const peloNome = new WeakMap<PorDocumento, ReturnType<typeof procuradorDeNomes>>()

/** Daqueles cujo nome é o que mais aparece no texto, ainda que cortado. */
export function donosPeloNome(memo: string, cadastrados: PorDocumento): readonly Cadastrado[] {
  if (!peloNome.has(cadastrados)) peloNome.set(cadastrados, procuradorDeNomes(cadastrados))
  return peloNome.get(cadastrados)!(memo)
}

/** Quem recebeu o dinheiro de uma linha; são várias, se o texto cortado não diz qual. */
export const pessoasDaLinha = (funcionario: FuncionarioDaLinha | null | undefined): FuncionarioDaLinha[] =>
  funcionario ? [funcionario, ...(funcionario.ou ?? [])] : []

export type LinhaQueNomeia = Pick<LinhaLida, 'memo'> & Partial<Pick<LinhaLida, 'documentoDigitos' | 'funcionario'>>

/**
 * De quem o banco diz que é o dinheiro de uma linha, entre ou saia: de quem tem o documento, antes das suas filiais, e, só se ela não
 * traz nenhum, daqueles cujo nome é o que mais aparece no texto, ainda que cortado. Vazio quando não se conhece ninguém.
 */
export function donosDoDocumento(
  { memo, documentoDigitos = documentoDoMemo(memo)?.digitos, funcionario }: LinhaQueNomeia,
  cadastrados: PorDocumento,
): readonly Cadastrado[] {
  const naoEhOExato = ({ documento }: Cadastrado) => Number(limparDocumento(documento) !== documentoDigitos)
  if (documentoDigitos || funcionario)
    return [
      ...((documentoDigitos && cadastrados.get(raizDoDocumento(documentoDigitos))) || []).toSorted(
        (a, b) => naoEhOExato(a) - naoEhOExato(b),
      ),
      ...pessoasDaLinha(funcionario).flatMap(({ nome, nomes = [nome], cpfDigitos: documento }) =>
        nomes.map(um => ({ nome: um, documento })),
      ),
    ]
  return donosPeloNome(memo, cadastrados)
}

function ehOMesmo(um: Cadastrado, { nome, documento }: SobreOTitulo): boolean {
  if (limparDocumento(um.documento) && limparDocumento(documento))
    return raizDoDocumento(um.documento) === raizDoDocumento(documento)
  return !nome || nomeAparece(um.nome, nome) || nomeAparece(nome, um.nome)
}

/**
 * Se a linha nomeia outra pessoa do cadastro, e não o dono do título. Quem não se conhece nada diz: há quem pague por um
 * cliente.
 */
export function ehDinheiroDeOutro(linha: LinhaQueNomeia, dono: SobreOTitulo, cadastrados: PorDocumento): boolean {
  const daLinha = donosDoDocumento(linha, cadastrados)
  return daLinha.length > 0 && !daLinha.some(um => ehOMesmo(um, dono))
}

type Ids = ReadonlySet<string>

/** Os títulos de quem uma linha nomeia; em cada lista, do mais certo ao menos. */
export interface Nomeados {
  peloDocumento: readonly Ids[]
  peloNome: readonly Ids[]
}

/** Prepara uma vez os donos, e devolve quem acha os títulos de quem cada linha nomeia. */
export function titulosDeQuemALinhaNomeia(titulos: () => readonly { id: string; dono: SobreOTitulo }[]) {
  const preparar = () => {
    const lidos = titulos().map(({ id, dono }) => ({
      id,
      documento: limparDocumento(dono.documento),
      nome: palavrasQueDistinguem(dono.nome ?? ''),
    }))
    // O documento e o nome costumam dar os mesmos títulos: são a mesma lista, que se procura uma vez.
    const listas = new Map<string, Ids>()
    const listaDe = (ids: readonly string[]) => {
      const chave = ids.join()
      if (!listas.has(chave)) listas.set(chave, new Set(ids))
      return listas.get(chave)!
    }
    const idsPor = (chave: (lido: (typeof lidos)[number]) => string) =>
      new Map([...agruparPor(lidos, chave)].map(([qual, deles]) => [qual, listaDe(deles.map(({ id }) => id))]))
    // Há centenas de "Condomínio Edifício": o começo de um nome lê-se uma vez por todos os que o têm.
    const comecos = [...idsPor(({ nome }) => nome.slice(0, 2).join(' '))].map(([nome, ids]) => ({
      nome: nome.split(' '),
      ids,
    }))
    return {
      peloDocumento: idsPor(({ documento }) => documento),
      daEmpresa: idsPor(({ documento }) => raizDoDocumento(documento)),
      peloNome: idsPor(({ nome }) => nome.join(' ')),
      peloComeco: agruparPor(comecos, ({ nome }) => nome[0]!),
    }
  }
  let preparados: ReturnType<typeof preparar> | undefined
  const achados = new Map<string, Nomeados>()

  function achar({ documentoDigitos, memo }: Pick<LinhaLida, 'documentoDigitos' | 'memo'>): Nomeados {
    preparados ??= preparar()
    const { peloDocumento, daEmpresa, peloNome, peloComeco } = preparados
    const inteiros: (Ids | undefined)[] = []
    const doMemo = palavrasQueDistinguem(memo)
    for (let quantas = doMemo.length; quantas; quantas--)
      for (let i = 0; i + quantas <= doMemo.length; i++)
        inteiros.push(peloNome.get(doMemo.slice(i, i + quantas).join(' ')))
    const doTexto = palavras(memo)
    const cortados = [...new Set(doTexto)]
      .flatMap(palavra => peloComeco.get(palavra) ?? [])
      .filter(({ nome }) => comecoAparece(nome, doTexto))
    const doDocumento = documentoDigitos
      ? [peloDocumento.get(documentoDigitos), daEmpresa.get(raizDoDocumento(documentoDigitos))]
      : []
    return {
      peloDocumento: doDocumento.filter(ids => !!ids),
      peloNome: [...inteiros.filter(ids => !!ids), ...cortados.map(({ ids }) => ids)],
    }
  }
  return (linha: Pick<LinhaLida, 'documentoDigitos' | 'memo'>): Nomeados => {
    if (!achados.has(linha.memo)) achados.set(linha.memo, achar(linha))
    return achados.get(linha.memo)!
  }
}

/**
 * De vários títulos do mesmo valor, só o documento de quem pagou escolhe um sem ninguém olhar. O banco que liquida um boleto também
 * põe na linha o documento dele: se o nome é o de outro, não se sabe. Nem o de quem trabalha na casa, que também recebe salário.
 */
export function ehDeQuemPagou(
  { funcionario }: Pick<LinhaLida, 'funcionario'>,
  { peloDocumento, peloNome }: Nomeados,
  { id }: { id: string },
  iguais: readonly { id: string }[],
): boolean {
  const melhorNome = peloNome.find(ids => iguais.some(igual => ids.has(igual.id)))
  return !funcionario && peloDocumento.some(ids => ids.has(id)) && (!melhorNome || melhorNome.has(id))
}
