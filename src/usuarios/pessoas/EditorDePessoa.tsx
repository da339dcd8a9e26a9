import { Send } from 'lucide-react'
import { useMemo, useState } from 'react'
import { motivoDaRecusa } from '@/data/gravacao/mudancasDaEdicao'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { FormularioEmJanela } from '@/data/ui/formulario/FormularioEmJanela'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { RodapeDoFormulario } from '@/data/ui/formulario/RodapeDoFormulario'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario, SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { useRascunho } from '@/data/ui/formulario/useRascunho'
import { Botao } from '@/data/ui/pagina/Botao'
import { SeletorPessoa } from '@/data/ui/pessoas/SeletorPessoa'
import { postosAtivos } from '@/escalas/jornada/situacaoDoPosto'
import { useAuth } from '@/sessao/contexto'
import { ALCANCA_MAIS_QUE_VOCE, daMaisDoQueTem } from '@/sessao/permissoes/alcance'
import { modulosPadraoDoPapel } from '@/sessao/permissoes/grupos'
import { papeisDaEquipe, rotuloDoPapel } from '@/sessao/permissoes/papeis'
import { idsDosGrupos } from '@/sessao/permissoes/perfil'
import type { Grupo } from '@/sessao/tipos'
import { CampoDoGrupo } from '../grupos/CampoDoGrupo'
import { EmpresasQueVe } from '../grupos/EmpresasQueVe'
import { type Membro, trocarOPrincipal } from '../grupos/membros'
import { SeletorDePapeisExtras } from '../grupos/SeletorDePapeisExtras'
import { Fichas } from '../modulos/Fichas'
import { alternar } from '../modulos/listas'
import { TelasDoAcesso } from '../modulos/TelasDoAcesso'
import { AcessoEmResumo } from './AcessoEmResumo'
import { semAcoesGerais } from './acoesGerais'
import { areasAMostrar, BlocoDeAcoesDaArea } from './BlocoDeAcoesDaArea'
import { CampoDoPapel } from './CampoDoPapel'
import { contribuicaoDoGrupo, grupoDaPessoa } from './contribuicao'
import { EntradaDaPessoa } from './EntradaDaPessoa'
import { gravarPessoa } from './gravarPessoa'
import { mudancaAoSomar, nadaMuda } from './modeloNovo'
import { LoginDoPosto, PostosDoPortal } from './postosDoLogin'
import { abrirPessoa, pessoaParaGravar, type RascunhoDePessoa, seTrancaria } from './rascunho'
import { resumoDoAcesso } from './resumo'
import { useVinculos } from './vinculos'

interface Props {
  perfil: Membro
  grupos: ReadonlyMap<string, Grupo>
  aoFechar: () => void
  aoConvidar: () => void
  aoRedefinir: (senha: string) => void
}

const SECOES = [
  { id: 'pessoa', titulo: 'Pessoa e papel' },
  { id: 'entrada', titulo: 'Entrada e senha' },
  { id: 'resumo', titulo: 'O que ela pode' },
  { id: 'telas', titulo: 'Telas e aplicativos' },
  { id: 'acoes', titulo: 'Ações' },
  { id: 'alcance', titulo: 'Áreas e limites' },
]

const PROTECAO = 'Proteção: "Usuários & Permissões" foi mantido visível na SUA conta (senão você se trancaria fora).'

const emLista = (texto: string): string[] => [...new Set(texto.split(',').map(t => t.trim()))].filter(Boolean)

const telasDoPapelOuMarcadas = (
  role: string,
  grupo: Pick<Grupo, 'permissoes'> | null,
  modulos: readonly string[],
): readonly string[] => [modulos, grupo?.permissoes?.modulos].find(m => m?.length) ?? modulosPadraoDoPapel(role)

export function EditorDePessoa({ perfil, grupos, aoFechar, aoConvidar, aoRedefinir }: Props) {
  const notify = useToast()
  const { uid, ator } = useAuth()
  const { pessoas, clientes, postos, empresas } = useVinculos()
  const { form: rascunho, mudar: setRascunho, salvo, difereDoSalvo, recomecar } = useRascunho(() => abrirPessoa(perfil))
  const [crachas, setCrachas] = useState(() => salvo.crachasWhatsapp.join(', '))
  const { gravar, gravando: salvando } = useGravacao({
    frase(erro) {
      console.error('[usuários]', erro)
      return (
        motivoDaRecusa(erro) ??
        'Não consegui salvar as permissões. Confira as regras de acesso do banco e tente de novo.'
      )
    },
  })
  const jaSoma = perfil.permissoesModelo === 'soma'
  const [somaEscolhida, setSoma] = useState(() =>
    nadaMuda(mudancaAoSomar(perfil.permissoes, grupoDaPessoa(perfil, grupos), salvo.role)),
  )

  const souEu = perfil.id === uid
  const mudar = (mudanca: Partial<RascunhoDePessoa>) => setRascunho(atual => ({ ...atual, ...mudanca }))
  const { role, modulos, acoes, papeisExtras, empresasPermitidas, clientesPermitidos } = rascunho
  const grupo = useMemo(
    () => grupoDaPessoa(trocarOPrincipal(perfil, rascunho.grupoId), grupos),
    [perfil, rascunho.grupoId, grupos],
  )
  const modeloSoma = jaSoma || somaEscolhida
  const contribuicao = useMemo(
    () => (modeloSoma && grupo ? contribuicaoDoGrupo(grupo, role, papeisExtras) : null),
    [modeloSoma, grupo, role, papeisExtras],
  )
  const daDemais = useMemo(() => {
    const depois = { ...perfil, ...pessoaParaGravar(perfil, rascunho, { modeloSoma, contribuicao }) }
    return ator !== null && daMaisDoQueTem(ator, depois, [...grupos.values()])
  }, [ator, perfil, rascunho, modeloSoma, contribuicao, grupos])
  // O nome de um colega que alcança mais, qualquer administrador corrige.
  const semAlcance = daDemais && difereDoSalvo({ ...rascunho, nome: salvo.nome }) && ALCANCA_MAIS_QUE_VOCE
  const { cobrarErros } = useErrosDoFormulario(() => ({ empresas: semAlcance }))
  const resumo = useMemo(
    () =>
      resumoDoAcesso({
        role,
        proprias: rascunho,
        grupo,
        modeloSoma,
        nomeDaEmpresa: id => empresas.find(e => e.id === id)?.nome ?? id,
      }),
    [role, rascunho, grupo, modeloSoma, empresas],
  )
  const telas = contribuicao ? [...contribuicao.modulos, ...modulos] : telasDoPapelOuMarcadas(role, grupo, modulos)
  const aoSomar = jaSoma ? null : mudancaAoSomar(rascunho, grupo, role)
  // Enquanto salva, o que já aparece no perfil é o que se está gravando aqui.
  const mudouPorFora = !salvando && difereDoSalvo(abrirPessoa(perfil))
  const gruposExtras = idsDosGrupos(perfil)
    .slice(1)
    .flatMap(id => grupos.get(id)?.nome ?? [])
  const posto = postos.find(p => p.id === rascunho.postoId)

  function recarregar() {
    const atual = abrirPessoa(perfil)
    recomecar(atual)
    setCrachas(atual.crachasWhatsapp.join(', '))
  }

  async function salvar() {
    if (cobrarErros()) return
    const protegido = souEu && seTrancaria(rascunho)
    const final = {
      ...rascunho,
      crachasWhatsapp: emLista(crachas),
      modulos: protegido ? [...modulos, 'usuarios'] : modulos,
    }
    if (protegido) notify(PROTECAO)
    const salvou = await gravar(async () => {
      await gravarPessoa(perfil, salvo, final, { modeloSoma, contribuicao })
      return 'Permissões salvas!'
    })
    if (salvou) aoFechar()
  }

  return (
    <FormularioEmJanela
      aoFechar={aoFechar}
      alterada={difereDoSalvo({ ...rascunho, crachasWhatsapp: emLista(crachas) })}
      salvando={salvando}
      tipo="Acesso de"
      titulo={perfil.nome}
      secoes={SECOES}
      rodape={
        <RodapeDoFormulario salvando={salvando} rotulo="Salvar permissões" aoSalvar={() => void salvar()}>
          <Botao
            variante="fantasma"
            className="mr-auto max-sm:hidden"
            icone={<Send aria-hidden size={16} />}
            onClick={aoConvidar}
          >
            Convite de acesso
          </Botao>
        </RodapeDoFormulario>
      }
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
        <GradeDoFormulario>
          <CampoForm label="Nome">
            <CampoTexto value={rascunho.nome} aoMudar={nome => mudar({ nome })} />
          </CampoForm>
          <CampoDoPapel valor={role} onChange={novo => mudar({ role: novo })} proprio={souEu} />
          <CampoDoGrupo
            label="Grupo principal"
            hint={gruposExtras.length > 0 && `Também está em: ${gruposExtras.join(', ')}.`}
            grupos={grupos.values()}
            valor={rascunho.grupoId}
            onChange={grupoId => mudar({ grupoId })}
          />
          <CampoForm label="Colaborador do quadro">
            <SeletorPessoa
              opcoes={pessoas}
              valor={rascunho.funcionarioId}
              permiteVazio
              rotulo="Colaborador do quadro"
              onChange={funcionarioId => mudar({ funcionarioId })}
            />
          </CampoForm>
          <CampoForm label="Cliente" hint="Para quem entra no portal do cliente.">
            <Selecao
              value={rascunho.clienteId}
              aoEscolher={clienteId => mudar({ clienteId })}
              vazio="Nenhum"
              opcoes={clientes}
            />
          </CampoForm>
          <CampoForm label="Posto" hint="Para o celular que fica no posto.">
            <Selecao
              value={rascunho.postoId}
              aoEscolher={postoId => mudar({ postoId })}
              vazio="Nenhum"
              opcoes={postosAtivos(postos, rascunho.postoId)}
            />
          </CampoForm>
        </GradeDoFormulario>
        {posto && <LoginDoPosto posto={posto} cliente={clientes.find(c => c.id === posto.clienteId)} />}
        {rascunho.clienteId && (
          <PostosDoPortal
            clienteId={rascunho.clienteId}
            postos={postos}
            escolhidos={rascunho.postosPermitidos}
            onChange={postosPermitidos => mudar({ postosPermitidos })}
          />
        )}
        <LinhaDeMarcar
          checked={rascunho.ativo}
          disabled={souEu}
          onChange={ativo => mudar({ ativo })}
          detalhe="Desligado, a pessoa não entra no sistema nem no aplicativo."
        >
          Acesso liberado
        </LinhaDeMarcar>
      </SecaoDoFormulario>

      <SecaoDoFormulario id="entrada" titulo="Entrada e senha" descricao="Vale na hora, sem salvar o resto.">
        <EntradaDaPessoa perfil={perfil} aoRedefinir={aoRedefinir} />
      </SecaoDoFormulario>

      <SecaoDoFormulario
        id="resumo"
        titulo="O que ela pode"
        descricao="Com o que está marcado aqui agora, e de onde vem cada direito."
      >
        <AcessoEmResumo resumo={resumo} />
        {aoSomar && (
          <LinhaDeMarcar
            checked={somaEscolhida}
            onChange={setSoma}
            detalhe={
              nadaMuda(aoSomar)
                ? 'Passar esta pessoa para o modelo novo não muda nada no acesso dela.'
                : [
                    aoSomar.ganha.length > 0 && `Ela passaria a ter: ${aoSomar.ganha.join(', ')}.`,
                    aoSomar.perde.length > 0 && `Deixaria de ter: ${aoSomar.perde.join(', ')}.`,
                  ]
                    .filter(Boolean)
                    .join(' ')
            }
          >
            O que é dela soma ao que vem do grupo
          </LinhaDeMarcar>
        )}
      </SecaoDoFormulario>

      <SecaoDoFormulario
        id="telas"
        titulo="Telas e aplicativos"
        descricao={
          modulos.length || contribuicao
            ? undefined
            : `Nada marcado: vale ${grupo ? 'o que o grupo diz' : `o padrão do papel ${rotuloDoPapel(role)}`}.`
        }
      >
        <TelasDoAcesso
          marcadas={rascunho}
          mudar={mudar}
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
        {areasAMostrar(telas, acoes).map(area => (
          <BlocoDeAcoesDaArea
            key={area.area}
            area={area}
            acoes={acoes}
            onChange={novas => mudar({ acoes: novas })}
            papel={role}
            grupo={grupo}
            contribuicao={contribuicao ?? undefined}
          />
        ))}
      </SecaoDoFormulario>

      <SecaoDoFormulario id="alcance" titulo="Áreas e limites">
        <SeletorDePapeisExtras
          role={role}
          modulos={modulos}
          papeisExtras={papeisExtras}
          onChange={novos => mudar({ papeisExtras: novos })}
          travados={contribuicao?.papeisExtras}
          origemDosTravados={contribuicao?.origem}
        />
        <EmpresasQueVe
          titulo="Empresas que ela vê"
          empresas={empresas}
          escolhidas={empresasPermitidas}
          onChange={novas => mudar({ empresasPermitidas: novas })}
          erro={semAlcance}
          doGrupo={contribuicao ?? undefined}
        />
        {papeisDaEquipe.includes(role) && clientes.length > 0 && (
          <section className="flex flex-col gap-2">
            <h5 className="font-medium text-slate-900">Clientes que ela atende</h5>
            <p className="text-xs text-slate-600">Nada marcado = todos.</p>
            <Fichas
              rotulo="Clientes"
              opcoes={clientes}
              escolhidos={clientesPermitidos}
              onAlternar={id => mudar({ clientesPermitidos: alternar(clientesPermitidos, id) })}
            />
          </section>
        )}
        <CampoForm
          label="Crachás na central de mensagens"
          hint="As conversas com estes rótulos chegam a ela. Separe por vírgula."
        >
          <CampoTexto value={crachas} aoMudar={setCrachas} />
        </CampoForm>
        {role !== 'Admin' && papeisDaEquipe.includes(role) && (
          <LinhaDeMarcar
            checked={rascunho.criaGruposWhatsapp}
            onChange={criaGruposWhatsapp => mudar({ criaGruposWhatsapp })}
          >
            Pode criar grupos de conversa
          </LinhaDeMarcar>
        )}
      </SecaoDoFormulario>
    </FormularioEmJanela>
  )
}
