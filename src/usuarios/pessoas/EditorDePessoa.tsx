/*
 * Edits one person's access in a window of six sections, five of which work on a single draft held
 * by `useAcessoEmEdicao`. Those sections change it through `mudar`; the message labels are kept
 * apart as text and join the draft when it is compared or saved. `salvar` checks for errors, keeps
 * administrators from locking themselves out, asks for confirmation when limits would be lost and
 * closes the window only on success. The sign-in section stands outside this flow and writes at
 * once.
 */
import { Send } from 'lucide-react'
import { useState } from 'react'
import { motivoDaRecusa } from '@/data/gravacao/mudancasDaEdicao'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { FormularioEmJanela } from '@/data/ui/formulario/FormularioEmJanela'
import { SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { rotuloDoPapel } from '@/sessao/permissoes/papeis'
import { ficariaSemCliente, SEM_CLIENTE } from '@/sessao/permissoes/perfil'
import type { Grupo } from '@/sessao/tipos'
import { confirmarSemLimites } from '../grupos/confirmarSemLimites'
import type { Membro } from '../grupos/membros'
import { TelasDoAcesso } from '../modulos/TelasDoAcesso'
import { AcessoEmResumo } from './AcessoEmResumo'
import { AreasELimites } from './AreasELimites'
import { semAcoesGerais } from './acoesGerais'
import { areasAMostrar, BlocoDeAcoesDaArea } from './BlocoDeAcoesDaArea'
import { EntradaDaPessoa } from './EntradaDaPessoa'
import { gravarPessoa } from './gravarPessoa'
import { PessoaEPapel } from './PessoaEPapel'
import { abrirPessoa, seTrancaria } from './rascunho'
import { SomarAoGrupo } from './SomarAoGrupo'
import { useAcessoEmEdicao } from './useAcessoEmEdicao'
import { useVinculos } from './vinculos'

interface Props {
  perfil: Membro
  grupos: ReadonlyMap<string, Grupo>
  aoFechar: () => void
  aoConvidar: () => void
  /**
   * Called with the new provisional password once the reset has gone through.
   */
  aoRedefinir: (senha: string) => void
}

/**
 * Repeats the ids and titles of the sections rendered below. The window receives this list
 * separately from its children, so a section added, renamed or moved has to change in both places.
 */
const SECOES = [
  { id: 'pessoa', titulo: 'Pessoa e papel' },
  { id: 'entrada', titulo: 'Entrada e senha' },
  { id: 'resumo', titulo: 'O que ela pode' },
  { id: 'telas', titulo: 'Telas e aplicativos' },
  { id: 'acoes', titulo: 'Ações' },
  { id: 'alcance', titulo: 'Áreas e limites' },
]

const PROTECAO = 'Proteção: "Usuários & Permissões" foi mantido visível na SUA conta (senão você se trancaria fora).'

/**
 * Trims before removing duplicates, so `vip, vip ,,obra` gives `['vip', 'obra']`: the second `vip`
 * falls in the Set and the empty piece in the filter.
 */
const emLista = (texto: string): string[] => [...new Set(texto.split(',').map(t => t.trim()))].filter(Boolean)

export function EditorDePessoa({ perfil, grupos, aoFechar, aoConvidar, aoRedefinir }: Props) {
  const notify = useToast()
  const { uid } = useAuth()
  const vinculos = useVinculos()
  const acesso = useAcessoEmEdicao(perfil, grupos, vinculos)
  const { rascunho, mudar, salvo, difereDoSalvo, recomecar, modeloSoma, contribuicao, aoSomar } = acesso
  const { role, modulos, acoes } = rascunho
  // Read from the saved state on the first render only. Later changes to the profile don't reach
  // this text until `recarregar` sets it again.
  const [crachas, setCrachas] = useState(() => salvo.crachasWhatsapp.join(', '))
  // A refusal that `motivoDaRecusa` recognises is explained with its own sentence; other errors
  // get the general one, and the raw error goes to the console in both cases.
  const { gravar, gravando: salvando } = useGravacao({
    frase(erro) {
      console.error('[usuários]', erro)
      return (
        motivoDaRecusa(erro) ??
        'Não consegui salvar as permissões. Confira as regras de acesso do banco e tente de novo.'
      )
    },
  })
  const souEu = perfil.id === uid
  // O nome de um colega que alcança mais, qualquer administrador corrige.
  const semAlcance = difereDoSalvo({ ...rascunho, nome: salvo.nome }) && acesso.semAlcance
  // Each entry is either a message or a falsy value. The reach check is filed under `empresas`
  // whatever part of the draft caused it, and its message is also passed straight to the limits
  // section.
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({
    clienteId: ficariaSemCliente(salvo, rascunho) && SEM_CLIENTE,
    empresas: semAlcance,
  }))
  // Enquanto salva, o que já aparece no perfil é o que se está gravando aqui.
  const mudouPorFora = !salvando && difereDoSalvo(abrirPessoa(perfil))

  // Discards the edits and starts again from the profile as it is now. The labels must be reset
  // too: they live outside the draft, and the old text would otherwise count as an edit against
  // the new starting point.
  function recarregar() {
    const atual = abrirPessoa(perfil)
    recomecar(atual)
    setCrachas(atual.crachasWhatsapp.join(', '))
  }

  async function salvar() {
    if (cobrarErros()) return
    // Applies only to one's own account. The missing `usuarios` module is added to what is saved,
    // not to the draft on screen, hence the notice.
    const protegido = souEu && seTrancaria(rascunho)
    const final = {
      ...rascunho,
      crachasWhatsapp: emLista(crachas),
      modulos: protegido ? [...modulos, 'usuarios'] : modulos,
    }
    if (protegido) notify(PROTECAO)
    const salvou = await gravar(async () => {
      // Asked before the write: a refusal returns `null` and `gravarPessoa` isn't called.
      if (acesso.perdeOsLimites() && !(await confirmarSemLimites(perfil))) return null
      // Gets the saved state beside the final draft because only what was changed here should be
      // sent, and that takes a starting point to compare with.
      await gravarPessoa(perfil, salvo, final, { modeloSoma, contribuicao })
      return 'Permissões salvas!'
    })
    // When saving fails or is called off, the window stays open and the draft isn't lost.
    if (salvou) aoFechar()
  }

  // `alterada` looks at the parsed labels, not at the text: with `vip` saved, typing `vip, ` still
  // parses to `['vip']`, so a loose comma isn't an edit.
  return (
    <FormularioEmJanela
      aoFechar={aoFechar}
      alterada={difereDoSalvo({ ...rascunho, crachasWhatsapp: emLista(crachas) })}
      tipo="Acesso de"
      titulo={perfil.nome}
      secoes={SECOES}
      rodape={
        <Botao
          variante="fantasma"
          className="mr-auto max-sm:hidden"
          icone={<Send aria-hidden size={16} />}
          onClick={aoConvidar}
        >
          Convite de acesso
        </Botao>
      }
      principal={{ rotulo: 'Salvar permissões', gravando: salvando, aoClicar: salvar }}
    >
      <SecaoDoFormulario id="pessoa" titulo="Pessoa e papel">
        {mudouPorFora && (
          <Aviso
            papel="status"
            acoes={
              <Botao variante="escritorio" onClick={recarregar}>
                Ver como está agora
              </Botao>
            }
          >
            Outra pessoa mudou este acesso enquanto você editava. Ao salvar, só vai o que você mudou aqui.
          </Aviso>
        )}
        <PessoaEPapel
          perfil={perfil}
          grupos={grupos}
          vinculos={vinculos}
          salvo={salvo}
          rascunho={rascunho}
          mudar={mudar}
          proprio={souEu}
          erroDoCliente={erros.clienteId}
        />
      </SecaoDoFormulario>

      <SecaoDoFormulario id="entrada" titulo="Entrada e senha" descricao="Vale na hora, sem salvar o resto.">
        <EntradaDaPessoa perfil={perfil} aoRedefinir={aoRedefinir} />
      </SecaoDoFormulario>

      <SecaoDoFormulario
        id="resumo"
        titulo="O que ela pode"
        descricao="Com o que está marcado aqui agora, e de onde vem cada direito."
      >
        <AcessoEmResumo resumo={acesso.resumo} />
        {aoSomar && (
          <SomarAoGrupo mudanca={aoSomar} escolhida={acesso.somaEscolhida} aoEscolher={acesso.escolherSoma} />
        )}
      </SecaoDoFormulario>

      <SecaoDoFormulario
        id="telas"
        titulo="Telas e aplicativos"
        descricao={
          modulos.length || contribuicao
            ? undefined
            : `Nada marcado: vale ${acesso.grupo ? 'o que o grupo diz' : `o padrão do papel ${rotuloDoPapel(role)}`}.`
        }
      >
        <TelasDoAcesso
          marcadas={rascunho}
          mudar={mudar}
          grupo={acesso.grupo}
          doGrupo={contribuicao ? { chaves: contribuicao.modulos, origem: contribuicao.origemDosModulos } : undefined}
        />
      </SecaoDoFormulario>

      <SecaoDoFormulario
        id="acoes"
        titulo="Ações"
        acoes={
          !contribuicao && (
            <Botao variante="escritorio" onClick={() => mudar({ acoes: semAcoesGerais(acoes) })}>
              Voltar ao padrão do papel
            </Botao>
          )
        }
      >
        {areasAMostrar(acesso.telas, acoes).map(area => (
          <BlocoDeAcoesDaArea
            key={area.area}
            area={area}
            acoes={acoes}
            aoMudar={novas => mudar({ acoes: novas })}
            papel={role}
            grupo={acesso.grupo}
            contribuicao={contribuicao ?? undefined}
          />
        ))}
      </SecaoDoFormulario>

      <SecaoDoFormulario id="alcance" titulo="Áreas e limites">
        <AreasELimites
          vinculos={vinculos}
          rascunho={rascunho}
          mudar={mudar}
          contribuicao={contribuicao}
          erro={semAlcance}
          crachas={crachas}
          mudarCrachas={setCrachas}
        />
      </SecaoDoFormulario>
    </FormularioEmJanela>
  )
}
