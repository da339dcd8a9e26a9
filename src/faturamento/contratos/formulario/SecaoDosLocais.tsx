/*
 * Edits the places where the service is done, mixing posts from the register with addresses typed
 * by hand. The form keeps two lists that move together: enderecos, and postosDesvinculados, with
 * the ids of posts taken out on purpose. Removing a post moves its id to the second list and
 * bringing it back reverses that, while the client's posts outside enderecos feed both the select
 * and the notices. The result of the reconciliation arrives ready from the parent and is only
 * reported here.
 */
import { postoAtivo } from '@/cadastro/organizacao/situacaoDoPosto'
import { hoje } from '@/data/calendario/fuso'
import { useCollection } from '@/data/leituras/ganchos'
import { recebeTudo } from '@/data/leituras/recebeTudo'
import { pluralizar } from '@/data/texto/basico'
import { mascaraDeCep } from '@/data/texto/cep'
import { Selo } from '@/data/ui/avisos/Selo'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { BotaoAdicionar, BotaoRemover, CartaoDeLinha, NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { CAMPO_INTEIRO, GradeDoFormulario, SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import type { Posto } from '@/escalas/tipos'
import { useServicosFiscais } from '../../fiscal/useServicosFiscais'
import type { Contrato, EnderecoDoContrato } from '../../tipos'
import { avisosDosPostosPorTrazer } from '../postosQueContinuam'
import type { PropsDaSecao } from './formularioDoContrato'
import { type conciliarLocais, localDoPosto } from './locais'
import { opcoesDosServicos } from './secoesDosTermos'

function origemDoPosto(posto: Posto | undefined): string {
  // This test must come first. A post that was not found may simply be outside what the user can
  // read; only when the whole collection is received does its absence mean it left the client's
  // register.
  if (!posto && !recebeTudo('postos')) return 'posto fora do seu acesso'
  if (!posto) return 'posto que não está mais no cadastro deste cliente'
  return postoAtivo(posto) ? 'do cadastro de postos' : 'do cadastro — posto INATIVO hoje'
}

/**
 * Edits one address, sending up a full copy on each change. The fiscal service choice appears only
 * for a place tied to a post, once the services have loaded and could be read; choosing the blank
 * option stores null, which means the contract's own service.
 */
function CamposDoLocal({ local, trocar }: { local: EnderecoDoContrato; trocar: (local: EnderecoDoContrato) => void }) {
  const { config, carregando, ilegivel } = useServicosFiscais()
  // Gives a text field its value and onChange from the field's key. Null or missing shows as '',
  // and the formatter runs before the value is stored: "sp" typed in UF is kept as "SP".
  const ligar = (campo: keyof EnderecoDoContrato, formatar = (texto: string) => texto) => ({
    value: local[campo] ?? '',
    onChange: ({ target }: { target: { value: string } }) => trocar({ ...local, [campo]: formatar(target.value) }),
  })
  return (
    <GradeDoFormulario minimo="7rem">
      <CampoForm label="Apelido" className="col-span-2">
        <CampoTexto {...ligar('apelido')} placeholder={local.postoNome || 'Torre B'} />
      </CampoForm>
      <CampoForm label="Logradouro" className="col-span-2 md:col-span-3">
        <CampoTexto {...ligar('logradouro')} placeholder="Rua, avenida…" />
      </CampoForm>
      <CampoForm label="Nº">
        <CampoTexto {...ligar('numero')} />
      </CampoForm>
      <CampoForm label="Bairro" className="md:col-span-2">
        <CampoTexto {...ligar('bairro')} />
      </CampoForm>
      <CampoForm label="Cidade" className="col-span-2">
        <CampoTexto {...ligar('cidade')} />
      </CampoForm>
      <CampoForm label="UF">
        <CampoTexto {...ligar('uf', texto => texto.toUpperCase())} maxLength={2} />
      </CampoForm>
      <CampoForm label="CEP">
        <CampoTexto {...ligar('cep', mascaraDeCep)} inputMode="numeric" />
      </CampoForm>
      {local.postoId && !carregando && !ilegivel && (
        <CampoForm label="Serviço fiscal deste posto" className={CAMPO_INTEIRO}>
          <Selecao
            value={local.servicoId ?? ''}
            aoEscolher={servicoId => trocar({ ...local, servicoId: servicoId || null })}
            vazio="O do contrato"
            opcoes={opcoesDosServicos(config.servicos, local.servicoId)}
          />
        </CampoForm>
      )}
    </GradeDoFormulario>
  )
}

interface Props extends PropsDaSecao {
  /** Vazio no que ainda não se cadastrou. */
  id: string | undefined
  contratos: readonly Contrato[]
  postos: readonly Posto[]
  /**
   * Typed from the function that produces it, so a change in its result reaches this component at
   * compile time.
   */
  conciliacao: ReturnType<typeof conciliarLocais>
}

export function SecaoDosLocais({ form, mudar, id, contratos, postos, conciliacao }: Props) {
  const { data: encerramentos } = useCollection('contratos_encerramentos')
  const { adicionados, desligados } = conciliacao
  const { enderecos, postosDesvinculados } = form
  // The check on clienteId keeps posts without a client from matching a form whose client is also
  // still blank.
  const doCliente = postos.filter(({ clienteId }) => !!clienteId && clienteId === form.clienteId)
  // The client's posts that have no card in the list. Since it is derived on each render, a post
  // taken out shows up in the select at once.
  const deFora = doCliente.filter(({ id }) => !enderecos.some(({ postoId }) => postoId === id))

  // Posts the user removed on purpose are filtered out first; otherwise taking one out could at
  // once bring up a notice about bringing it in.
  const porTrazer = avisosDosPostosPorTrazer(
    deFora.filter(posto => !postosDesvinculados.includes(posto.id)),
    { id, vigenciaInicio: form.vigenciaInicio },
    { contratos, encerramentos },
    hoje(),
  )

  // Drops the place and, if it was a post, records its id as removed on purpose. A hand-typed
  // address has no postoId, so the spread adds nothing and the second list stays as it was. Both
  // lists go in one mudar so they change together.
  function tirar(i: number) {
    const { postoId } = enderecos[i]!
    mudar({
      enderecos: enderecos.toSpliced(i, 1),
      ...(postoId && { postosDesvinculados: [...postosDesvinculados, postoId] }),
    })
  }

  // Undoes tirar: the post comes back as a new place built by localDoPosto, and its id leaves
  // postosDesvinculados. Edits made to the old card are not recovered, because tirar keeps only
  // the id. An id outside deFora adds no place.
  function trazer(postoId: string) {
    const novos = deFora.filter(({ id }) => id === postoId).map(localDoPosto)
    mudar({
      enderecos: [...enderecos, ...novos],
      postosDesvinculados: postosDesvinculados.filter(id => id !== postoId),
    })
  }

  // Cards of posts use the post's id as key, so they keep their identity when one above is
  // removed; typed addresses fall back to their position, as in manual-2 for the third place. The
  // select for bringing a post has a fixed blank value because it acts as a command: the choice
  // goes straight to trazer and is not kept as a selection.
  return (
    <SecaoDoFormulario
      id="locais"
      titulo="Locais do serviço"
      descricao="No posto com o endereço em branco, vale o do cadastro dele."
    >
      {adicionados.length > 0 && (
        <NotaDoFormulario>Vieram do cadastro de postos: {adicionados.join(', ')}.</NotaDoFormulario>
      )}
      {desligados > 0 && (
        <NotaDoFormulario tom="atencao">
          {pluralizar(desligados, 'local é de posto', 'locais são de postos')} de outro cliente: ficou só o endereço.
        </NotaDoFormulario>
      )}
      {porTrazer.map(texto => (
        <NotaDoFormulario key={texto} tom="atencao">
          {texto}
        </NotaDoFormulario>
      ))}
      {enderecos.map((local, i) => (
        <CartaoDeLinha
          key={local.postoId || `manual-${i}`}
          titulo={local.postoId ? <Selo semPonto>{local.postoNome || 'Posto'}</Selo> : 'Endereço digitado à mão'}
          resumo={local.postoId && origemDoPosto(postos.find(({ id }) => id === local.postoId))}
          acoes={
            <BotaoRemover title={local.postoId ? 'Tirar este posto da lista' : 'Remover'} onClick={() => tirar(i)} />
          }
        >
          <CamposDoLocal local={local} trocar={novo => mudar({ enderecos: enderecos.with(i, novo) })} />
        </CartaoDeLinha>
      ))}
      <BotaoAdicionar onClick={() => mudar({ enderecos: [...enderecos, { logradouro: '' }] })}>
        Adicionar endereço
      </BotaoAdicionar>
      <GradeDoFormulario>
        {deFora.length > 0 && (
          <CampoForm label="Trazer um posto" hint="Os que foram tirados da lista, ou são de outro contrato.">
            <Selecao ordenar value="" aoEscolher={trazer} vazio="Escolha o posto" opcoes={deFora} />
          </CampoForm>
        )}
        <CampoForm label="Nome padrão do local" hint="Para o que não tem apelido.">
          <CampoTexto value={form.apelidoPosto} aoMudar={apelidoPosto => mudar({ apelidoPosto })} />
        </CampoForm>
      </GradeDoFormulario>
    </SecaoDoFormulario>
  )
}
