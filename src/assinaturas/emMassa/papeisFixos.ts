/*
 * Turns the choice made for a role of the template into the person who fills it in the documents
 * of a batch. The prefix of the choice says where to look, and whoever is found gets the defaults
 * and the role before being returned. A choice that finds nobody gives a null person with no
 * error, while one that is refused brings the reason in erro.
 */
import type { Funcionario } from '@/cadastro/tipos'
import { signatarioDaEmpresa, signatarioEu } from '../envelope/pedido'
import { pessoaDoContato, pessoaDoFuncionario } from '../enviar/pessoaDoEnvio'
import type { ContatoDeAssinatura, PapelDoModelo, PessoaDoEnvio, SetorDeAssinatura } from '../tipos'
import { type ComoSeMonta, comPadroesEPapel } from './destinatarios'

/** Um papel do modelo que a mesma pessoa preenche em todos os documentos. */
export interface PapelFixoDoLote {
  papel: PapelDoModelo
  pessoa: PessoaDoEnvio | null
  /** Por que a escolha não serve. */
  erro: string
}

/** "eu", ou uma letra e o id: "c:" de um contato, "f:" de um colaborador, "u:" de quem responde pelo setor. */
export type EscolhaDoPapel = string

interface Cadastro {
  contatos: readonly ContatoDeAssinatura[]
  fichaPorId: ReadonlyMap<string, Funcionario>
  setores: readonly SetorDeAssinatura[]
  eu: { nome: string; email: string | null | undefined; entraPorNomeDeUsuario: boolean }
}

function pessoaEscolhida(
  escolha: EscolhaDoPapel,
  { setorId }: PapelDoModelo,
  { contatos, fichaPorId, setores, eu }: Cadastro,
  { config, capacidades }: Pick<ComoSeMonta, 'config' | 'capacidades'>,
): PessoaDoEnvio | { erro: string } | null {
  if (escolha === 'eu') return signatarioEu(eu.nome, eu.email, eu.entraPorNomeDeUsuario, config)
  // Cuts at the first colon, so "c:a:b" gives "c" and "a:b"; with no colon the id is empty.
  const [especie, id = ''] = escolha.split(/:(.*)/)
  if (especie === 'u') {
    // The person must be among those responsible for the role's own setor: a choice kept from
    // another setor gives null.
    const setor = setores.find(um => um.id === setorId)
    const responsavel = setor?.responsaveis.find(({ uid }) => uid === id)
    return setor && responsavel ? signatarioDaEmpresa(setor, responsavel) : null
  }
  if (especie === 'f') {
    const ficha = fichaPorId.get(id)
    return ficha ? pessoaDoFuncionario(ficha, capacidades) : null
  }
  // Any prefix other than "u" and "f" ends here, not just "c".
  const contato = contatos.find(um => um.id === id)
  return contato ? pessoaDoContato(contato, capacidades) : null
}

export function papelFixo(
  papel: PapelDoModelo,
  escolha: EscolhaDoPapel | undefined,
  cadastro: Cadastro,
  como: Pick<ComoSeMonta, 'config' | 'capacidades'>,
): PapelFixoDoLote {
  const pessoa = escolha ? pessoaEscolhida(escolha, papel, cadastro, como) : null
  // Comes before the defaults, because an error isn't a person to fill in.
  if (pessoa && 'erro' in pessoa) return { papel, pessoa: null, erro: pessoa.erro }
  return { papel, pessoa: pessoa && comPadroesEPapel(pessoa, { ...como, papel }), erro: '' }
}
