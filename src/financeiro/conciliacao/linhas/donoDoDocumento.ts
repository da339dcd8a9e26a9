import { agruparPor } from '@/data/empresa/agruparPor'
import { palavras } from '@/data/texto/basico'
import { limparDocumento, raizDoDocumento } from '@/data/texto/documento'
import { comecoAparece, nomeAparece, palavrasQueDistinguem } from './memo'
import type { SobreOTitulo } from './razoes'
import type { LinhaLida } from './tipos'

export interface Cadastrado {
  nome: string
  documento?: string
  clienteId?: string
}

export type PorDocumento = ReadonlyMap<string, readonly Cadastrado[]>

export const porDocumento = (cadastrados: readonly Cadastrado[]): PorDocumento =>
  agruparPor(
    cadastrados.filter(({ documento }) => limparDocumento(documento)),
    ({ documento }) => raizDoDocumento(documento),
  )

type ComDocumento = Pick<LinhaLida, 'documentoDigitos' | 'funcionario'>

export const donosDoDocumento = (
  { documentoDigitos, funcionario }: ComDocumento,
  cadastrados: PorDocumento,
): readonly Cadastrado[] => [
  ...((documentoDigitos && cadastrados.get(raizDoDocumento(documentoDigitos))) || []),
  ...(funcionario ? [{ nome: funcionario.nome }] : []),
]

/**
 * Se a linha traz o documento de outra pessoa do cadastro, e não o do dono do título. O de quem não se conhece nada diz: há
 * quem pague por um cliente.
 */
export function ehDinheiroDeOutro(linha: ComDocumento, dono: SobreOTitulo, cadastrados: PorDocumento): boolean {
  const daLinha = donosDoDocumento(linha, cadastrados)
  if (!daLinha.length) return false
  if (limparDocumento(dono.documento))
    return raizDoDocumento(dono.documento) !== raizDoDocumento(linha.documentoDigitos)
  const { nome } = dono
  return !!nome && !daLinha.some(um => nomeAparece(um.nome, nome) || nomeAparece(nome, um.nome))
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
