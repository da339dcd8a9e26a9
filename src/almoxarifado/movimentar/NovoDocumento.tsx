/*
 * Shows the drawer in which a stock document is filled in and recorded, or a refusal when the user
 * lacks the permission for that kind of movement. The permission is settled first, so the form and
 * its hooks mount just for those who pass. The form's values, errors, signature and saving come
 * from useNovoDocumento; what is here derives from them which sections appear, and hands edits
 * back through trocar and trocarDestino. When the document answers a request (atendimento), the
 * destination becomes plain text, the place selector is locked and no item can be included.
 */
import { useState } from 'react'
import { useFornecedores } from '@/cadastro/useFornecedores'
import { hoje } from '@/data/calendario/fuso'
import { Aviso, ListaDeAvisos } from '@/data/ui/avisos/Aviso'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { Gaveta } from '@/data/ui/janelas/Gaveta'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { permissaoDoMovimento } from '@/sessao/permissoes/acoes'
import { atorPode } from '@/sessao/permissoes/ator'
import { semPermissaoDeEstoque } from '@/sessao/permissoes/decidir'
import { CapturaDeAssinatura } from '../comprovar/CapturaDeAssinatura'
import { PassoDeConfirmacao } from '../comprovar/PassoDeConfirmacao'
import { podeVerValoresDoAlmox } from '../dados/podeVerValoresDoAlmox'
import { avisosDeCa } from '../saldos/certificado'
import { quemTem } from '../saldos/posse'
import { motivosDoTipo, TIPOS_DE_MOVIMENTO } from '../saldos/vocabulario'
import { CarrinhoDoDocumento } from './CarrinhoDoDocumento'
import { linhaNova, resumoDoCarrinho } from './carrinho'
import { DeOndeParaOnde } from './DeOndeParaOnde'
import { DetalheDoDocumento } from './DetalheDoDocumento'
import { temDestino } from './documentoDoFormulario'
import { EscolherDestino } from './EscolherDestino'
import { OQueTemConsigo } from './OQueTemConsigo'
import { TITULOS_DO_FORMULARIO } from './titulosDoFormulario'
import { useDestinosDoAlmoxarifado } from './useDestinosDoAlmoxarifado'
import { type PedidoDeDocumento, useNovoDocumento } from './useNovoDocumento'

/** Toda mudança de estoque que alguém faz passa por aqui. */
export function NovoDocumento(pedido: PedidoDeDocumento) {
  const { ator } = useAuth()
  const { tipo, aoFechar } = pedido
  const permissao = permissaoDoMovimento(tipo)
  // A kind of movement with no permission attached is open to whoever gets here. Otherwise the
  // user must be known and hold it; while ator is empty the refusal below is shown, not the form.
  if (!permissao || (ator && atorPode(ator, permissao))) return <Formulario {...pedido} />
  return (
    <Gaveta
      aberto
      titulo={TITULOS_DO_FORMULARIO[tipo].titulo}
      subtitulo={TIPOS_DE_MOVIMENTO[tipo].descricao}
      aoFechar={aoFechar}
      rodape={<Botao onClick={aoFechar}>Entendi</Botao>}
    >
      <Aviso>{semPermissaoDeEstoque(permissao)}</Aviso>
    </Gaveta>
  )
}

/**
 * Labels for the kinds of movement that have someone at the other end. The loose Record type lets
 * any tipo index it, but EscolherDestino takes the result with a non-null assertion wherever
 * temDestino is true, so a new kind with a destination needs its label here too.
 */
const ROTULO_DO_DESTINO = { saida: 'Para quem vai', devolucao: 'De quem volta' } as Readonly<Record<string, string>>

/** Quem não lê os fornecedores dá a entrada só com a nota. */
function CampoDoFornecedor({ valor, aoEscolher }: { valor: string; aoEscolher: (id: string) => void }) {
  const { fornecedores } = useFornecedores()
  // An empty list hides the whole field, so the entry goes on with the invoice alone and
  // fornecedorId stays as it was. In the list, a supplier is left out when ativo is exactly false;
  // one without that field still counts as active.
  if (!fornecedores.length) return null
  return (
    <CampoForm label="Fornecedor">
      <Selecao
        buscar
        value={valor}
        vazio="Sem fornecedor"
        opcoes={fornecedores.filter(({ ativo }) => ativo !== false)}
        aoEscolher={aoEscolher}
      />
    </CampoForm>
  )
}

function Formulario(pedido: PedidoDeDocumento) {
  const { tipo, cadastro, atendimento, aoFechar } = pedido
  // Read again here because the form needs the user for two more things: deciding whether costs
  // may be seen in the cart, and naming the author when the face confirmation is theirs.
  const { ator } = useAuth()
  const destinos = useDestinosDoAlmoxarifado()
  // The same destinos object feeds this hook and the EscolherDestino below, so what the user picks
  // from and what the hook works with come from a single reading.
  const documento = useNovoDocumento({ ...pedido, destinos })
  // jaGravado carries the id and number of a document that was already recorded, and brings two
  // buttons to the error notice: see that one, or record the present cart as another. rosto
  // decides who confirms: with rostoDoAutor it is the signed-in user, by the employee id in their
  // profile, otherwise the person receiving. Its desenhoAgora decides whether a withdrawal shows
  // the signature pad.
  const { form, trocar, trocarDestino, erros, rosto, assinatura, jaGravado, gravando, paraFreelancer } = documento
  const { destino, linhas, localId } = form
  // Id of the recorded document being looked at over the form; empty means none is open. Since the
  // details open inside this drawer, closing them returns to the cart with everything still filled
  // in.
  const [conferindo, setConferindo] = useState('')
  // The choice of places appears when there is more than one, or in a transfer whatever their
  // number. With a single place, a withdrawal skips the question, while a transfer still shows the
  // field that carries the localDestinoId error.
  const { locais, itensPorId } = cadastro
  // Taken once per render, so that the certificate warnings, the cart, the list of held items and
  // the new lines all work with the same day, even around midnight.
  const dia = hoje()
  const { titulo, gravar } = TITULOS_DO_FORMULARIO[tipo]
  // With no reasons for the kind, the field is not drawn. When there are some, it is marked as
  // required except in a withdrawal, where the empty choice reads "Sem motivo" in place of
  // "Escolha".
  const motivos = motivosDoTipo(tipo)
  // The holder whose possessions are listed in a return. It also gives the key of that list and of
  // the signature pad: changing the person changes the key, and React mounts a fresh component
  // instead of carrying over the state of the previous one. Without a holder, the signature pad
  // uses the key 'setor'.
  const dono = quemTem(destino)
  // For a person, the signature takes their name and locks it. For any other destination the name
  // starts empty and can be typed, since the destination doesn't say who is signing.
  const paraPessoa = destino?.tipo === 'pessoa'
  // Needs all three: a withdrawal, to a person, with at least one EPI line. A boot with categoria
  // 'epi' going to a post does not ask who gave the guidance, and an item missing from the
  // catalogue doesn't count as EPI.
  const comEpi = tipo === 'saida' && paraPessoa && linhas.some(l => itensPorId.get(l.itemId)?.categoria === 'epi')
  // Shown as notices apart from erros, so they don't mark a field. Each text is also its React key
  // in the list below, which means two warnings with identical text would clash.
  const avisos = avisosDeCa({ tipo, linhas }, { itens: itensPorId, hoje: dia })
  // What linhaNova receives when an item is returned from the list of held things, along with the
  // amount held. That handler takes the item with a non-null assertion, which holds because
  // OQueTemConsigo disables the button of an item that is not in the catalogue.
  const contexto = { tipo, destino, hoje: dia, saldos: cadastro.saldos, tamanhosPorPessoa: cadastro.tamanhosPorPessoa }

  return (
    <Gaveta
      aberto
      titulo={titulo}
      subtitulo={TIPOS_DE_MOVIMENTO[tipo].descricao}
      largura="max-w-[44rem]"
      alterada={documento.alterado}
      aoFechar={aoFechar}
      rodape={
        linhas.length > 0 && (
          <span className="w-full text-sm text-slate-600 tabular-nums sm:w-auto">{resumoDoCarrinho(linhas)}</span>
        )
      }
      principal={{ rotulo: gravar, fazendo: 'Gravando…', gravando, aoClicar: documento.salvar }}
    >
      <div className="flex flex-col gap-5">
        {documento.erro && (
          <Aviso
            gravidade="impede"
            papel="alert"
            acoes={
              jaGravado && (
                <>
                  <Botao variante="escritorio" onClick={() => setConferindo(jaGravado.id)}>
                    Ver {jaGravado.numero}
                  </Botao>
                  <Botao variante="escritorio" disabled={gravando} onClick={documento.salvarComoOutro}>
                    Gravar o que está aqui como outro documento
                  </Botao>
                </>
              )
            }
          >
            {documento.erro}
          </Aviso>
        )}
        {(locais.length > 1 || tipo === 'transferencia') && (
          <DeOndeParaOnde
            tipo={tipo}
            locais={locais}
            form={form}
            erro={erros.localDestinoId}
            travado={!!atendimento}
            trocar={trocar}
          />
        )}
        {atendimento && (
          <p className="text-sm text-slate-600">
            {ROTULO_DO_DESTINO[tipo]}: <b className="text-slate-900">{destino?.nome}</b>
          </p>
        )}
        {temDestino(tipo) && !atendimento && (
          <EscolherDestino
            rotulo={ROTULO_DO_DESTINO[tipo]!}
            erro={erros.destino}
            dica={
              paraFreelancer &&
              tipo === 'saida' &&
              'Quem trabalha por diária recebe em seu nome só o que se empresta ou se gasta. Uniforme e EPI vão para o posto.'
            }
            destinos={destinos}
            valor={destino}
            aoMudar={trocarDestino}
            comSetor={tipo === 'saida'}
            comDesligados={tipo === 'devolucao'}
          />
        )}
        {tipo === 'entrada' && (
          <GradeDoFormulario>
            <CampoDoFornecedor valor={form.fornecedorId} aoEscolher={fornecedorId => trocar({ fornecedorId })} />
            <CampoForm label="Nota fiscal">
              <CampoTexto maxLength={60} value={form.notaFiscal} aoMudar={notaFiscal => trocar({ notaFiscal })} />
            </CampoForm>
          </GradeDoFormulario>
        )}
        {tipo === 'devolucao' && dono && (
          <OQueTemConsigo
            key={`${dono.tipo}|${dono.id}`}
            quem={dono}
            cadastro={cadastro}
            hoje={dia}
            linhas={linhas}
            aoDevolver={({ itemId, tamanho, comEle }) =>
              trocar({ linhas: [...linhas, linhaNova(itensPorId.get(itemId)!, tamanho, comEle, contexto)] })
            }
          />
        )}
        <GrupoForm label="Itens" required error={erros.linhas}>
          <CarrinhoDoDocumento
            tipo={tipo}
            linhas={linhas}
            aoMudar={novas => trocar({ linhas: novas })}
            cadastro={cadastro}
            localId={localId}
            hoje={dia}
            destino={destino}
            destinoEhFreelancer={paraFreelancer}
            veValores={podeVerValoresDoAlmox(ator)}
            reservaDaRequisicao={atendimento?.reserva}
            podeIncluir={!atendimento}
            teto={atendimento?.teto}
            erros={erros}
          />
        </GrupoForm>
        {avisos.length > 0 && (
          <ListaDeAvisos aVista={2}>
            {avisos.map(aviso => (
              <Aviso key={aviso}>{aviso}</Aviso>
            ))}
          </ListaDeAvisos>
        )}
        <GradeDoFormulario>
          {motivos.length > 0 && (
            <CampoForm label="Motivo" required={tipo !== 'saida'} error={erros.motivo}>
              <Selecao
                value={form.motivo}
                vazio={tipo === 'saida' ? 'Sem motivo' : 'Escolha'}
                opcoes={motivos}
                aoEscolher={motivo => trocar({ motivo })}
              />
            </CampoForm>
          )}
          {comEpi && (
            <CampoForm label="Quem orientou sobre o uso" hint="Vai para a ficha de EPI de quem recebe.">
              <CampoTexto
                maxLength={120}
                value={form.orientacaoPor}
                aoMudar={orientacaoPor => trocar({ orientacaoPor })}
              />
            </CampoForm>
          )}
        </GradeDoFormulario>
        <CampoForm label="Observação">
          <CaixaDeTexto
            rows={2}
            maxLength={500}
            value={form.observacao}
            aoMudar={observacao => trocar({ observacao })}
          />
        </CampoForm>
        {rosto.pedeRosto && (
          <GrupoForm label="Confirmação" error={erros.rosto}>
            <PassoDeConfirmacao
              pedeRosto
              de={rosto.rostoDoAutor ? 'autor' : 'recebe'}
              pessoa={
                rosto.rostoDoAutor
                  ? { id: ator?.perfil?.funcionarioId, nome: ator?.nome ?? '' }
                  : { id: dono?.id, nome: destino?.nome ?? '' }
              }
              valor={rosto.passo}
              aoMudar={rosto.setPasso}
              desativado={gravando}
            />
          </GrupoForm>
        )}
        {tipo === 'saida' && destino && rosto.desenhoAgora && (
          <CapturaDeAssinatura
            key={dono?.id ?? 'setor'}
            nomePadrao={paraPessoa ? destino.nome : ''}
            nomeTravado={paraPessoa}
            obrigatoria={documento.precisaAssinatura}
            valor={assinatura}
            aoMudar={documento.setAssinatura}
          />
        )}
      </div>
      {conferindo && <DetalheDoDocumento id={conferindo} cadastro={cadastro} aoFechar={() => setConferindo('')} />}
    </Gaveta>
  )
}
