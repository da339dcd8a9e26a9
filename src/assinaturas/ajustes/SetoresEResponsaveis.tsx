/*
 * Edits the departments and the people in each who may sign for the company. The accounts that
 * pass podeAssinarPelaEmpresa become podem, the pool every department chooses from. Responsaveis
 * compares one department's people with that pool and reports each change as a full new list,
 * which goes through mudarSetor and then mudar into the draft. A department stores a copy of the
 * person's data, so the current account is preferred for display.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { useMemo } from 'react'
import { useCollection } from '@/data/leituras/ganchos'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { ListaRepetivel } from '@/data/ui/formulario/ListaRepetivel'
import { BotaoRemover, NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { SelecaoComBusca } from '@/data/ui/formulario/Selecao'
import { LARGURA_LARGA } from '@/data/ui/formulario/secoes'
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { ResponsavelDoSetor, SetorDeAssinatura } from '../tipos'
import type { PartesDoFormulario } from './FormularioDosAjustes'
import { MAXIMO_DO_NOME_DO_SETOR, podeAssinarPelaEmpresa } from './setores'

interface PropsDosResponsaveis {
  setor: SetorDeAssinatura
  /** Quem hoje pode assinar pela empresa. */
  podem: readonly ResponsavelDoSetor[]
  /** Antes disso, não se sabe quem já não pode. */
  usuariosLidos: boolean
  mudar: (responsaveis: ResponsavelDoSetor[]) => void
}

function Responsaveis({ setor: { nome, responsaveis }, podem, usuariosLidos, mudar }: PropsDosResponsaveis) {
  // Takes those already in this department out of the options, so nobody is added to it twice; the
  // same person can still be in another department.
  const jaEstao = new Set(responsaveis.map(({ uid }) => uid))
  return (
    <GrupoForm label="Responsáveis">
      <ul className="mb-2 flex flex-col empty:hidden">
        {responsaveis.map(responsavel => {
          const { uid } = responsavel
          // When the account is found, its current name and e-mail win over the copy stored in the
          // department. When it is not, the row says the person cannot sign, but only once the
          // users have been read; without that wait, everyone would seem disabled while loading.
          const atual = podem.find(pessoa => pessoa.uid === uid)
          return (
            <li key={uid} className="flex items-center justify-between gap-2 text-sm">
              <span className="min-w-0 truncate">
                {atual || !usuariosLidos
                  ? `${(atual ?? responsavel).nome} · ${(atual ?? responsavel).email}`
                  : `${responsavel.nome} — usuário desativado ou sem e-mail real: não assina`}
              </span>
              <BotaoRemover
                aria-label={`Tirar ${responsavel.nome} de ${nome}`}
                rotulo="Tirar"
                onClick={() => mudar(responsaveis.filter(outro => outro.uid !== uid))}
              />
            </li>
          )
        })}
      </ul>
      <SelecaoComBusca
        aria-label={`Acrescentar responsável: ${nome || 'setor novo'}`}
        buscar
        ordenar
        value=""
        aoEscolher={uid => {
          const novo = podem.find(pessoa => pessoa.uid === uid)
          // The selection gives back only an id, so the person is looked up in podem; an id that
          // is no longer there adds nothing.
          if (novo) mudar([...responsaveis, novo])
        }}
        vazio="Acrescentar responsável…"
        opcoes={podem
          .filter(({ uid }) => !jaEstao.has(uid))
          .map(pessoa => ({ id: pessoa.uid, nome: `${pessoa.nome} · ${pessoa.email}` }))}
      />
    </GrupoForm>
  )
}

export function SetoresEResponsaveis({ form, mudar, erros }: PartesDoFormulario) {
  const usuarios = useCollection('usuarios')
  const podem = useMemo(
    () =>
      usuarios.data.filter(podeAssinarPelaEmpresa).map(
        ({ id, nome, email, funcionarioId }): ResponsavelDoSetor => ({
          uid: id,
          nome,
          email: email!.trim().toLowerCase(),
          ...(funcionarioId && { funcionarioId }),
        }),
      ),
    [usuarios.data],
  )
  // A failed read shows the error and leaves the departments editable; usuariosLidos is then
  // false, so nobody is marked as unable to sign. A new department has no name yet and goes by its
  // position in the title.
  return (
    <>
      {usuarios.erro && <ErroComTentar mensagem={mensagemDeErro(usuarios.erro, 'ler os usuários')} />}
      <NotaDoFormulario>
        Quem assina pela empresa é escolhido entre estes responsáveis. O código vai para o e-mail do cadastro de
        usuários.
      </NotaDoFormulario>
      <GrupoForm label="Setores" error={erros.setores}>
        <ListaRepetivel
          itens={form.setores}
          minimo={LARGURA_LARGA}
          mudar={setores => mudar({ setores })}
          novo={() => ({ id: novoId(12), nome: '', responsaveis: [] })}
          rotuloDeAdicionar="Acrescentar setor"
          vazio="Nenhum setor: ninguém pode assinar pela empresa."
          titulo={({ nome }, posicao) => nome || `Setor ${posicao}`}
          campos={(setor, mudarSetor) => (
            <>
              <CampoForm label="Nome do setor">
                <CampoTexto
                  maxLength={MAXIMO_DO_NOME_DO_SETOR}
                  value={setor.nome}
                  aoMudar={nome => mudarSetor({ nome })}
                />
              </CampoForm>
              <Responsaveis
                setor={setor}
                podem={podem}
                usuariosLidos={!usuarios.carregando && !usuarios.erro}
                mudar={responsaveis => mudarSetor({ responsaveis })}
              />
            </>
          )}
        />
      </GrupoForm>
    </>
  )
}
