import { bancoDeDados } from '@nuvem/cliente/banco'
import { semIndefinidos } from '@/data/gravacao/dados'
import { docDoAmbiente } from '@/data/leituras/referencias'
import { transacaoMedida } from '@/data/leituras/transacao'
import { COLECAO_CADASTROS_SAUDE, type ProfissionalDeSaude, registroNoConselho } from './cadastroDeSaude'

const doCadastro = (id: string) => docDoAmbiente(COLECAO_CADASTROS_SAUDE, id)

/** Falso: o registro já estava cadastrado, e fica como está. */
export const criarProfissionalSeNaoExiste = (
  { id, origem, ...profissional }: ProfissionalDeSaude,
  { semOrigem = false } = {},
): Promise<boolean> =>
  transacaoMedida(bancoDeDados, async t => {
    if ((await t.get(doCadastro(id))).exists()) return false
    t.set(doCadastro(id), semIndefinidos({ ...profissional, origem: semOrigem ? undefined : origem }))
    return true
  })

/** O registro é o id: corrigido, o profissional muda de documento, e o antigo fica inativo, apontando o novo. */
export const corrigirRegistroDoProfissional = (
  idAntigo: string,
  { id, ...profissional }: ProfissionalDeSaude,
): Promise<void> =>
  transacaoMedida(bancoDeDados, async t => {
    const [novo, antigo] = await Promise.all([t.get(doCadastro(id)), t.get(doCadastro(idAntigo))])
    if (novo.exists()) throw new Error('Já existe um cadastro com esse registro no conselho — edite aquele.')
    t.set(doCadastro(id), semIndefinidos(profissional))
    if (antigo.exists())
      t.update(doCadastro(idAntigo), {
        ativo: false,
        observacao: `Registro corrigido para ${registroNoConselho(profissional)}.`,
      })
  })
