/*
 * Edits the questions that are asked when a document is issued. It holds no state of its own: an
 * edit builds a new campos array, sends a whole new template through mudar, and shows up when
 * modelo comes back changed. Typing changes the label alone; the key is revised when the label
 * field loses focus, and only while nothing uses it.
 */
import { ArrowDown, ArrowUp, Plus, Trash2 } from 'lucide-react'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import { FORMATOS_DA_PERGUNTA, limitesDoModelo, type ModeloDeDocumento, type PerguntaDoModelo } from '../modelo'
import { comChaveDoNome, comFormato, perguntaNova, perguntasEmUso } from './mudarPerguntas'

interface Props {
  modelo: ModeloDeDocumento
  /**
   * The second argument goes along only with typed edits and names the field and its position,
   * such as 'p:2' for the label of the third question. Choices, moves, additions and removals
   * leave it out.
   */
  mudar: (modelo: ModeloDeDocumento, texto?: string) => void
}

export function PainelDePerguntas({ modelo, mudar }: Props) {
  const { campos } = modelo
  // The set holds question objects, not keys, so the lookup below goes by identity and needs the
  // very objects of this modelo.campos. A copied question would not be found.
  const { noTexto } = perguntasEmUso(modelo)
  const trocarTodas = (novas: PerguntaDoModelo[], texto?: string) => mudar({ ...modelo, campos: novas }, texto)
  // The same limit at which normalizarPerguntas cuts the list, so a question added beyond it would
  // be lost the next time the template is normalised.
  const cheio = campos.length >= limitesDoModelo.campos
  return (
    <div className="flex flex-col gap-3">
      <p className="text-xs text-slate-600">
        O que não está em cadastro nenhum, a tela pergunta na hora de emitir, nesta ordem.
      </p>
      {campos.map((pergunta, i) => {
        // Options are edited as one text, one per line. They are split without trimming or
        // dropping blanks, otherwise the empty line just opened would vanish under the cursor;
        // normalizarPerguntaDoModelo removes the blanks later.
        const { rotulo, formato, obrigatorio, opcoes = [], ajuda = '' } = pergunta
        const usada = noTexto.has(pergunta)
        // Merges the change over the current question and replaces it in a copy of the list.
        // Without a field name the second argument stays undefined, and no position is appended.
        const trocar = (mudanca: Partial<PerguntaDoModelo>, texto?: string) =>
          trocarTodas(campos.with(i, { ...pergunta, ...mudanca }), texto && `${texto}:${i}`)
        // Swaps two questions: from position 1 to 2, [a, b, c] becomes [a, c, b]. The index must
        // exist, since `with` throws outside the list; the disabled arrows on the first and last
        // rows ensure that.
        const trocarCom = (outra: number) => trocarTodas(campos.with(i, campos[outra]!).with(outra, pergunta))
        return (
          // Pelo lugar: a chave muda com o nome, e o campo perderia o cursor.
          <div key={i} className="flex flex-col gap-2 rounded-lg border border-slate-200 p-3">
            <div className="flex items-end gap-1">
              <CampoForm label="Pergunta" className="flex-1">
                <CampoTexto
                  maxLength={limitesDoModelo.rotulo}
                  value={rotulo}
                  aoMudar={novo => trocar({ rotulo: novo }, 'p')}
                  onBlur={() => {
                    // Done on leaving the field, so the key is not recalculated at each letter.
                    // comChaveDoNome returns the same object when nothing changes, and comparing
                    // references avoids sending an edit that changes nothing. It carries the same
                    // 'p' name as the typing before it.
                    const comChave = comChaveDoNome(modelo, i)
                    if (comChave !== modelo) mudar(comChave, `p:${i}`)
                  }}
                />
              </CampoForm>
              <BotaoIcone title={`Subir ${rotulo}`} disabled={i === 0} onClick={() => trocarCom(i - 1)}>
                <ArrowUp aria-hidden size={16} />
              </BotaoIcone>
              <BotaoIcone
                title={`Descer ${rotulo}`}
                disabled={i === campos.length - 1}
                onClick={() => trocarCom(i + 1)}
              >
                <ArrowDown aria-hidden size={16} />
              </BotaoIcone>
              <BotaoIcone
                title={usada ? 'Este dado está no texto: tirar aqui deixa o campo sem pergunta' : 'Tirar'}
                aria-label={`Tirar ${rotulo}`}
                onClick={() => trocarTodas(campos.toSpliced(i, 1))}
              >
                <Trash2 aria-hidden size={16} />
              </BotaoIcone>
            </div>
            <div className="flex flex-wrap items-end gap-x-4">
              <CampoForm label="Formato" className="flex-1 basis-40">
                <Selecao
                  value={formato}
                  opcoes={FORMATOS_DA_PERGUNTA}
                  aoEscolher={novo => trocarTodas(campos.with(i, comFormato(pergunta, novo)))}
                />
              </CampoForm>
              <LinhaDeMarcar checked={obrigatorio} aoMudar={novo => trocar({ obrigatorio: novo })}>
                Obrigatório
              </LinhaDeMarcar>
            </div>
            {formato === 'escolha' && (
              <CampoForm label="Opções">
                <CaixaDeTexto
                  rows={3}
                  placeholder="Uma opção por linha"
                  value={opcoes.join('\n')}
                  aoMudar={texto => trocar({ opcoes: texto.split('\n').slice(0, limitesDoModelo.opcoes) }, 'o')}
                />
              </CampoForm>
            )}
            <CampoTexto
              aria-label="Ajuda"
              maxLength={120}
              placeholder="Ajuda para quem preenche (opcional)"
              value={ajuda}
              aoMudar={texto => trocar({ ajuda: texto }, 'a')}
            />
            {!usada && <p className="text-xs text-amber-800">Ainda não está no texto. Escolha em Campos.</p>}
          </div>
        )
      })}
      <Botao
        variante="secundario"
        icone={<Plus aria-hidden size={16} />}
        disabled={cheio}
        onClick={() => trocarTodas([...campos, perguntaNova(campos)])}
      >
        Acrescentar pergunta
      </Botao>
    </div>
  )
}
