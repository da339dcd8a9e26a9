/*
 * Lets a user say which contract function each job title found in the employee records counts as,
 * so that those people count towards the contract. The choices are kept as a map from title to
 * function, checked on saving and handed to gravarCargosDoPosto. Users without the right to edit
 * contracts see the same titles as plain text, with a note on whom to ask.
 */
import { useState } from 'react'
import { emLista } from '@/data/texto/basico'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { Janela } from '@/data/ui/janelas/Janela'
import { useAuth } from '@/sessao/contexto'
import { motivoDoErro } from '@/sessao/erros/frases'
import { atorPode, temPapel } from '@/sessao/permissoes/ator'
import type { CargosDiferentes } from '../agenda/efetivo'
import type { Posto } from '../tipos'
import { type FuncaoDeCadaCargo, gravarCargosDoPosto } from './cargosEquivalentes'

interface Props {
  posto: Pick<Posto, 'id' | 'nome' | 'contratoId' | 'previstos'>
  dados: CargosDiferentes
  aoFechar: () => void
}

const entreAspas = (nomes: readonly string[]) => emLista(nomes.map(nome => `"${nome}"`))

export function CargosDoPosto({ posto, dados: { cargos, funcoes }, aoFechar }: Props) {
  const { ator } = useAuth()
  const { gravar, gravando: salvando } = useGravacao({ frase: erro => `Não gravei: ${motivoDoErro(erro)}.` })
  // Both conditions are needed: the role has to be Admin or Financeiro, and the user must also be
  // allowed to edit. This decides between the fields and the read-only text, and whether the main
  // button exists.
  const editaContratos = !!ator && temPapel(ator, 'Admin', 'Financeiro') && atorPode(ator, 'editar')
  // With a single function in the contract each title starts on it, so the user only confirms.
  // With two or more, titles start empty, which means "Não contar". The map is built once, on
  // mount, and does not follow later changes in dados.
  const [escolhas, setEscolhas] = useState<FuncaoDeCadaCargo>(() =>
    Object.fromEntries(cargos.map(cargo => [cargo, funcoes.length === 1 ? funcoes[0]! : ''])),
  )
  // One filled choice is enough: with three titles, two may stay on "Não contar". When all are
  // empty, the same message appears under each field.
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({
    escolhas: !Object.values(escolhas).some(Boolean) && 'Escolha para qual função cada cargo conta.',
  }))

  async function salvar() {
    if (cobrarErros()) return
    // The result of gravarCargosDoPosto only picks the message: truthy when the contract was saved
    // along with the post, falsy when the post has no linked contract.
    const gravou = await gravar(async () =>
      (await gravarCargosDoPosto(posto, escolhas))
        ? 'Gravado no contrato e no posto: estes cargos passam a contar.'
        : 'Gravado no posto: estes cargos passam a contar (o posto não tem contrato ligado).',
    )
    // A failed save leaves the window open with the choices intact.
    if (gravou) aoFechar()
  }

  return (
    <Janela
      open
      aoFechar={aoFechar}
      title={`Cargos do posto — ${posto.nome}`}
      principal={
        editaContratos && { rotulo: 'Contar estes cargos para o contrato', gravando: salvando, aoClicar: salvar }
      }
    >
      <div className="flex flex-col gap-4">
        <NotaDoFormulario>
          O contrato pede {entreAspas(funcoes)}, e nas fichas de quem está no posto consta {entreAspas(cargos)}.
          Enquanto os nomes não se encontram, estas pessoas não contam para o contrato.
        </NotaDoFormulario>
        {cargos.map(cargo =>
          editaContratos ? (
            <CampoForm key={cargo} label={`"${cargo}" conta como`} error={erros.escolhas}>
              <Selecao
                value={escolhas[cargo] ?? ''}
                aoEscolher={valor => setEscolhas({ ...escolhas, [cargo]: valor })}
                vazio="Não contar"
                opcoes={funcoes}
              />
            </CampoForm>
          ) : (
            <p key={cargo} className="text-sm text-slate-900">
              "{cargo}" conta como <span className="text-slate-600 italic">a definir</span>
            </p>
          ),
        )}
        {!editaContratos && (
          <NotaDoFormulario tom="atencao">
            Quem edita contratos precisa dizer se estes cargos contam para o contrato. Peça ao Admin ou ao Financeiro:
            Agenda da Escala → este posto → "Contar estes cargos para o contrato". Se o cargo da ficha estiver errado,
            corrija na ficha.
          </NotaDoFormulario>
        )}
      </div>
    </Janela>
  )
}
